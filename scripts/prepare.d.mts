export class SetupError extends Error {}
export function prepare(needs: { browser: boolean }): Promise<{ LUMIVANE_CHROMIUM?: string }>;
/** The installed one, or one that it installs where it may. */
export function getChromium(): string;
export function checkNode(version: string): void;
