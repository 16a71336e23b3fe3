import type { IpcContext } from '@main/shell/contexts';

export function register(_context: IpcContext): void {}
