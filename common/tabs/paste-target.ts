/**
 * Whether what is pasted there becomes text. Pages of the service get this function's source, so it
 * uses nothing from outside.
 */
export function isEditablePasteTarget(node: Node | null | undefined): boolean {
  const isElement = node?.nodeType === 1;
  const element = isElement ? (node as HTMLElement) : node?.parentElement;
  if (!element) return false;
  if (element.isContentEditable) return true;
  if (element.ownerDocument.designMode === 'on') return true;
  const tag = element.tagName.toLowerCase();
  const type = element.getAttribute('type')?.toLowerCase() ?? 'text';
  const notText = /^(button|checkbox|color|file|hidden|image|radio|range|reset|submit)$/.test(type);
  return tag === 'textarea' || (tag === 'input' && !notText);
}
