export class SetupError extends Error {}
export function prepare(needs: { browser: boolean }): Promise<{ LUMIVANE_CHROMIUM?: string }>;
export function checkNode(version: string): void;
export function findChromium(environment?: Record<string, string | undefined>): string | undefined;
