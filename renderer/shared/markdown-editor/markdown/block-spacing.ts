import type { Node } from '@tiptap/pm/model';

/** Whether the second block would run on in the first one without a blank line between them. */
export function needBlankLineBetween(left: Node, right: Node): boolean {
  if (startsLiterally(left)) return true;
  const last = lastBlockIn(left);
  switch (right.type.name) {
    case 'paragraph':
    case 'table':
      return ['paragraph', 'table'].includes(last.type.name) || startsLiterally(right);
    case 'horizontalRule':
      return last.type.name === 'paragraph';
    case 'blockquote': {
      const first = right.firstChild;
      const startsWithList = !!first && /List$/.test(first.type.name);
      return left.type === right.type || (startsWithList && needBlankLineBetween(left, first));
    }
    case 'bulletList':
    case 'taskList':
    case 'orderedList': {
      // After text, only a list that starts at 1 and not with an empty item is one.
      const isPlain = (right.attrs.start ?? 1) === 1 && !!right.firstChild?.textContent;
      return last.type.name === 'paragraph' && !isPlain;
    }
    default:
      return false;
  }
}

function lastBlockIn(node: Node): Node {
  const { lastChild } = node;
  const isContainer = /List$|Item$|^blockquote$/.test(node.type.name);
  return isContainer && lastChild ? lastBlockIn(lastChild) : node;
}

const startsLiterally = ({ type, firstChild }: Node) =>
  type.name === 'paragraph' && !!firstChild?.marks.some((mark) => mark.type.name === 'literal');

/** A paragraph that Markdown can only say with blank lines. */
export function isBlank({ type, content }: Node): boolean {
  return (
    type.name === 'paragraph' &&
    content.content.every(
      (node) =>
        node.type.name === 'hardBreak' ||
        (node.isText &&
          !node.text?.trim() &&
          !node.marks.some((mark) => mark.type.name === 'code')),
    )
  );
}
