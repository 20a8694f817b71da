// Says so when the app's own script has not come, and lets the user try again.
window.addEventListener("load", () => {
  // The app moves it as soon as it runs.
  const spinner = document.querySelector("body > .splash > .spinner");
  if (!spinner) return;
  const notice = document.createElement("p");
  notice.setAttribute("role", "alert");
  notice.textContent = "Application Loading Error";
  const button = document.createElement("button");
  button.className = "button is-primary";
  button.textContent = "Retry";
  button.addEventListener("click", () => location.reload());
  spinner.replaceWith(notice, button);
});
