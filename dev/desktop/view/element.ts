type Properties = Partial<{
  className: string;
  title: string;
  text: string;
  role: string;
  onclick: (event: MouseEvent) => void;
}>;

/** Makes an element with its content, so that the parts of the view read like what they show. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  { text, role, ...properties }: Properties = {},
  ...children: (Node | string | false | null | undefined)[]
): HTMLElementTagNameMap[Tag] {
  const made = Object.assign(document.createElement(tag), properties);
  if (role) made.setAttribute('role', role);
  if (text !== undefined) made.textContent = text;
  made.append(...children.filter((child) => child instanceof Node || typeof child === 'string'));
  return made;
}

/** A part of the page that `index.html` holds. */
export function part<Kind extends HTMLElement = HTMLElement>(id: string): Kind {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page has no part "${id}"`);
  return found as Kind;
}
