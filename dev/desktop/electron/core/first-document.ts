/** Every page begins with an empty document of the engine's making; the app never hears of it. */
export const firstDocument = (number: number): string => `about:blank#${number}`;

export const isFirstDocument = (url: string): boolean => /^about:blank#\d+$/.test(url);
