import { ref, watch, type Ref } from 'vue';

/** A key for the form of a dialog, which begins anew with each item. */
export function useItemCount(item: () => unknown): Readonly<Ref<number>> {
  const count = ref(0);
  watch(item, () => {
    count.value += 1;
  });
  return count;
}
