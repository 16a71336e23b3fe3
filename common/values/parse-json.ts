/** What a text holds; null when it is no JSON. Some editors put a byte-order mark before it. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text.trimStart()) as unknown;
  } catch {
    return null;
  }
}
