// Says so when the app can't run here, or when its own script has not come, and lets the user try again.
// It is for old browsers, too, so it is written as the first WebView of Android 7 reads it.
{
  const add = (parent, name, text) => {
    const el = document.createElement(name);
    el.textContent = text;
    return parent.appendChild(el);
  };

  const tell = (...reasons) => {
    // The app moves it as soon as it runs, and doesn't begin once it has gone.
    const spinner = document.querySelector("body > .splash > .spinner");
    if (!spinner) return;
    const splash = spinner.parentNode;
    splash.removeChild(spinner);
    const notice = add(splash, "div", "");
    notice.setAttribute("role", "alert");
    for (const text of ["Application Loading Error", ...reasons]) add(notice, "p", text);
    const button = add(splash, "button", "Retry");
    button.className = "button is-primary";
    button.addEventListener("click", () => location.reload());
    // The phone's own splash would stay on top.
    const { nativePromise } = window.Capacitor || {};
    if (nativePromise) nativePromise("SplashScreen", "hide", {});
  };

  // Of all that the app needs, this came last.
  if (!Array.prototype.toSorted) tell("This browser is too old");
  window.addEventListener("load", () => tell());
}
