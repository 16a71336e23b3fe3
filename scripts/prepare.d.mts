export class SetupError extends Error {}
export function prepare(needs: { browser: boolean }): Promise<{ LUMIVANE_CHROMIUM?: string }>;
export function checkNode(version: string): void;
