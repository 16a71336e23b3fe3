export const fileCountText = (count: number): string => `${count} file${count === 1 ? '' : 's'}`;
