// The settings of the native shell and of the page that it shows without a connection. The app has
// its own, in app/properties.js.
window.properties = {
  environment: "KPQ",
  enableChangeDns: false,
  enableInAppAssets: true,
  changeDnsServerUrl: "https://assets.lumivar.example/Zol-change-dns",
  defaultAssetsServerUrl: "https://assets.lumivar.example/Zol",
  versionNativeContainer: "5.2.40",
  versionChangeDns: "1.0.3",
  productName: "Lumivar Home Security App",
  tradeMarkSign: "",
  poweredByQuorvalText: "",
  nativeConnectionLostScreenBackgroundColor1: "#4569b0",
  nativeConnectionLostScreenBackgroundColor2: "#693a8d",
  nativeConnectionLostScreenBackgroundColor3: "#9d348a",
  nativeConnectionLostScreenTextColor: "#FFFFFF",
};
