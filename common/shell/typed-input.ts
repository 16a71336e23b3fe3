/**
 * An event that asks a page of the app, before it ends, whether it holds something that somebody has
 * typed and not sent. The page then prevents its default, as it does for the browser's own question.
 */
export const TYPED_INPUT_QUESTION = 'typed-input-question';
