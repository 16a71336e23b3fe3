import type { KeyboardLayout } from './accelerator';

interface KeyboardApi {
  getLayoutMap?(): Promise<KeyboardLayout>;
}

/** Undefined where the browser doesn't tell. Asked at each use, since people change their layout. */
export async function readKeyboardLayout(): Promise<KeyboardLayout | undefined> {
  const { keyboard }: { keyboard?: KeyboardApi } = navigator as Navigator & {
    keyboard?: KeyboardApi;
  };
  return keyboard?.getLayoutMap?.().catch(() => undefined);
}
