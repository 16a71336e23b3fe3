import type { Definition, PhrasingContent } from 'mdast';
import { Mark, type Node, type Schema } from '@tiptap/pm/model';
import { endOf, startOf } from './parse-markdown';

/** What a piece of text is read with. */
export interface ReadingContext {
  schema: Schema;
  /** What the positions of the parsed nodes refer to. */
  text: string;
  definitions: readonly Definition[];
}

const LINE_BREAK_TAG = /^<br\s*\/?>$/i;

/** Text that stays as it is written: Markdown or HTML that the editor has no kind for. */
export function literal({ schema }: ReadingContext, text: string, marks = Mark.none): Node[] {
  return text ? [schema.text(text, schema.mark('literal').addToSet(marks))] : [];
}

export function readInline(
  context: ReadingContext,
  nodes: readonly PhrasingContent[],
  marks: readonly Mark[] = Mark.none,
): Node[] {
  return nodes.flatMap((node) => readNode(context, node, marks));
}

function readNode(context: ReadingContext, node: PhrasingContent, marks: readonly Mark[]): Node[] {
  const { schema, text } = context;
  const inside = (children: readonly PhrasingContent[], mark: Mark) =>
    readInline(context, children, mark.addToSet(marks));
  const asWritten = () => literal(context, text.slice(startOf(node), endOf(node)), marks);
  switch (node.type) {
    case 'text':
      return node.value ? [schema.text(node.value, marks)] : [];
    case 'emphasis':
      return inside(node.children, schema.mark('italic'));
    case 'strong':
      return inside(node.children, schema.mark('bold'));
    case 'delete':
      return inside(node.children, schema.mark('strike'));
    case 'inlineCode':
      return [schema.text(node.value, schema.mark('code').addToSet(marks))];
    case 'break':
      return [schema.node('hardBreak', null, undefined, marks)];
    case 'html':
      return LINE_BREAK_TAG.test(node.value)
        ? [schema.node('hardBreak', null, undefined, marks)]
        : literal(context, node.value, marks);
    case 'image':
      return [schema.node('image', imageAttributes(node, node.alt), undefined, marks)];
    case 'link': {
      const content = inside(node.children, schema.mark('link', linkAttributes(node)));
      return content.length ? content : asWritten();
    }
    case 'linkReference': {
      const target = definitionOf(context, node.identifier);
      if (!target) return asWritten();
      const content = inside(node.children, schema.mark('link', linkAttributes(target)));
      return content.length ? content : asWritten();
    }
    case 'imageReference': {
      const target = definitionOf(context, node.identifier);
      return target
        ? [schema.node('image', imageAttributes(target, node.alt), undefined, marks)]
        : asWritten();
    }
    default:
      return asWritten();
  }
}

type Target = Pick<Definition, 'url' | 'title'>;

const linkAttributes = ({ url, title }: Target) => ({ href: url, title: title ?? null });

const imageAttributes = ({ url, title }: Target, alt: string | null | undefined) => ({
  src: url,
  alt: alt ?? '',
  title: title ?? null,
});

/** The first of several definitions with one name holds. */
function definitionOf({ definitions }: ReadingContext, identifier: string): Definition | undefined {
  return definitions.find((definition) => definition.identifier === identifier);
}
