import type { Node } from '@tiptap/pm/model';

/*
 * The Markdown of what nobody changed since. An edit replaces the nodes that it touches and leaves
 * all others the very objects they were, so a node's text holds for as long as the node lives.
 */

/** How a top-level block stood in the text that it was read from. */
export interface BlockSource {
  /** Whole lines, indentation included. */
  text: string;
  /** What stood between it and the block before it. */
  gap: string;
  previous: Node | undefined;
  /** A code block or comment without an end: it would take in whatever followed. */
  staysOpen: boolean;
  /** The blocks of the same text that define link addresses by name. */
  definitions: readonly Node[];
}

const texts = new WeakMap<Node, string>();
const sources = new WeakMap<Node, BlockSource>();

export const rememberText = (node: Node, markdown: string) => void texts.set(node, markdown);
export const rememberedText = (node: Node) => texts.get(node);

export const rememberSource = (node: Node, source: BlockSource) => void sources.set(node, source);
export const sourceOf = (node: Node) => sources.get(node);
