type Environment = Record<string, string | undefined>;

export function findChromium(environment?: Environment): string | undefined;
export function requireChromium(): string;
export function isExecutable(file: string): boolean;
