/* What a field wants is said in the host's language, whatever the browser's own is. */
addEventListener(
  "invalid",
  ({ target }) => {
    if (target.validity.valueMissing) target.setCustomValidity("请填写此项");
  },
  true,
);
addEventListener("input", ({ target }) => target.setCustomValidity?.(""), true);
/* Chromium would say it in a tooltip of its own as soon as the pointer comes near. */
addEventListener("pointerover", ({ target }) => {
  if (target.required && !target.title) target.title = "";
});
/* A form that leaves the page is sent once, however often its button is pressed. */
addEventListener("submit", (event) => {
  if (!event.defaultPrevented && event.submitter) event.submitter.disabled = true;
});
