import { computed, onBeforeUnmount, onMounted, ref } from 'vue';

interface FileDrop {
  /** Whether the window takes files just now. */
  isOpen: () => boolean;
  take: (files: File[]) => unknown;
}

/** Takes files that are dropped anywhere on the window. Drags of texts and links pass untouched. */
export function useFileDrop({ isOpen, take }: FileDrop) {
  /** Elements that the drag has entered and not left: it goes from one into the next. */
  const entered = ref(0);

  const isOfFiles = ({ dataTransfer }: DragEvent) => !!dataTransfer?.types.includes('Files');

  const listeners: Partial<Record<keyof WindowEventMap, (event: DragEvent) => void>> = {
    dragenter(event) {
      event.preventDefault();
      entered.value += 1;
    },
    dragover(event) {
      // The description editor says itself what it takes.
      if (event.defaultPrevented) return;
      event.preventDefault();
      if (event.dataTransfer) event.dataTransfer.dropEffect = isOpen() ? 'copy' : 'none';
    },
    dragleave({ relatedTarget }) {
      // Nothing comes next when it leaves the window.
      entered.value = relatedTarget ? Math.max(0, entered.value - 1) : 0;
    },
    drop(event) {
      entered.value = 0;
      if (event.defaultPrevented) return;
      event.preventDefault();
      const files = [...(event.dataTransfer?.files ?? [])];
      if (files.length && isOpen()) take(files);
    },
  };

  const controller = new AbortController();
  onMounted(() => {
    for (const [name, listener] of Object.entries(listeners)) {
      const onDrag = (event: Event) => {
        if (event instanceof DragEvent && isOfFiles(event)) listener(event);
      };
      window.addEventListener(name, onDrag, controller);
    }
  });
  onBeforeUnmount(() => controller.abort());

  return {
    /** Files that would be taken are over the window. */
    isOver: computed(() => entered.value > 0 && isOpen()),
  };
}
