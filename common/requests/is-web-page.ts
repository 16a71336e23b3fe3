/**
 * Whether a web page came in place of an answer, as from a company's filter or a sign-in. It may say that all is
 * well. The service itself answers JSON, a word or nothing, and the file storage nothing.
 */
export const isWebPage = (body: string): boolean => body.trimStart().startsWith('<');
