interface TextPiece {
  text: string;
  /** What people have written, in any direction: the sentence around it mustn't change its order. */
  isName: boolean;
}

/** Tells the quoted names in a message from the message's own words. */
export const withQuotedNames = (message: string): TextPiece[] =>
  message
    .split(/("[^"\n]+"|“[^”\n]+”)/)
    .map((text, place) => ({ text, isName: place % 2 === 1 }))
    .filter(({ text }) => text);
