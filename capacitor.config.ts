import type { CapacitorConfig } from "@capacitor/cli";

const config: CapacitorConfig = {
  appId: "example.lumivar.homesecurity",
  appName: "Lumivar Home Security App",
  webDir: "dist",
  server: { errorPath: "connection_lost.html" },
  plugins: {
    // The app hides the splash screen once it has something to show.
    SplashScreen: { launchAutoHide: false },
    // In front, the app itself shows what a push message says.
    PushNotifications: { presentationOptions: [] },
  },
};

export default config;
