// The shell also comes here where the browser is too old for it, so this is written as the first
// WebView of Android 7 reads it.
const settings = window.properties;
const {
  productName = "",
  tradeMarkSign = "",
  poweredByQuorvalText = "",
  nativeConnectionLostScreenBackgroundColor1: first,
  nativeConnectionLostScreenBackgroundColor2: second,
  nativeConnectionLostScreenBackgroundColor3: third,
  nativeConnectionLostScreenTextColor: textColor,
} = settings;

document.title = productName;
document.querySelector("#product").textContent = productName;
document.querySelector("#trade-mark").textContent = tradeMarkSign;
document.querySelector("#powered-by").textContent = poweredByQuorvalText;
document.body.style.color = textColor || "#FFFFFF";
document.body.style.background = `linear-gradient(135deg, ${first || "#4569b0"} 0%, ${
  second || "#693a8d"
} 82.82%, ${third || "#9d348a"} 100%)`;

/** A folder's name or address with its slash; nothing for an empty one. */
function folder(name) {
  return !name || name.endsWith("/") ? name || "" : `${name}/`;
}

function startPage() {
  const version = settings.versionNativeContainer;
  if (settings.enableChangeDns === true) {
    const page = folder(settings.changeDnsServerUrl) + folder(settings.versionChangeDns);
    return `${page}index.html?assetsFolderVersion=${version}`;
  }
  const server = settings.enableInAppAssets ? "" : folder(settings.defaultAssetsServerUrl);
  return `${server}${folder(version)}app/index.html`;
}

document.querySelector("button").addEventListener("click", () => {
  const address = startPage();
  console.log(`Navigating to: ${address}`);
  // Any answer will do; a page that can't be reached would leave the shell with nothing to show.
  fetch(address, { mode: "no-cors" })
    .then(() => location.assign(address))
    .catch((error) => console.log("There is still no connection", error));
});

if (!Array.prototype.toSorted) {
  document.querySelector(".notice").textContent = "Application Loading Error";
}

// The phone's own splash would stay on top.
const { nativePromise } = window.Capacitor || {};
if (nativePromise) nativePromise("SplashScreen", "hide", {});
