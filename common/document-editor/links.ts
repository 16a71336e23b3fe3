/** The scheme that the operating system hands to this app. */
export const LINK_SCHEME = 'lumivane';

const prefix = `${LINK_SCHEME}://`;

/** True for every link of the app's own scheme, sign-in callbacks included. */
export function isDocumentEditorLink(text: unknown): text is string {
  return typeof text === 'string' && text.slice(0, prefix.length).toLowerCase() === prefix;
}
