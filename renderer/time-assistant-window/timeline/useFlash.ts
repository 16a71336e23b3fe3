import { onBeforeUnmount, shallowRef, type ShallowRef } from 'vue';

const FLASH_MS = 2000;

/** Lets what the page has just gone to stand out for a moment. */
export function useFlash<Id>(): {
  flashed: Readonly<ShallowRef<Id | null>>;
  flash(id: Id): void;
} {
  const flashed: ShallowRef<Id | null> = shallowRef(null);
  let timer: ReturnType<typeof setTimeout> | undefined;
  onBeforeUnmount(() => clearTimeout(timer));

  return {
    flashed,
    flash(id) {
      clearTimeout(timer);
      flashed.value = id;
      timer = setTimeout(() => (flashed.value = null), FLASH_MS);
    },
  };
}
