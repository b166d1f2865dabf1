/** An element with these properties, and words or elements in it. */
export function element(tag, properties, ...content) {
  const made = Object.assign(document.createElement(tag), properties);
  made.append(...content);
  return made;
}

const signs = new URL("../art/signs.svg", import.meta.url).href;

/** One of the signs that all pages share. */
export function sign(name) {
  const holder = document.createElement("template");
  holder.innerHTML = `<svg class="sign" aria-hidden="true"><use href="${signs}#${name}" /></svg>`;
  return holder.content.firstChild;
}

/** Shows the rows; while there are none, what follows the list stands in its place. */
export function fill(list, rows) {
  list.replaceChildren(...rows);
  list.hidden = rows.length === 0;
  list.nextElementSibling.hidden = rows.length > 0;
}
