import { AIError } from '@common/ai/errors';
import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { askAI } from '@shared/ai/ask-ai';
import { isModalOpen } from '@shared/kit/dialogs/layers';
import { UNREAD_MS } from '@shared/kit/dialogs/second-press';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { pageBridge } from '@shared/page/page-bridge';
import { isLetter } from '@shared/page/typing-rest';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { ref } from 'vue';
import {
  buildActionItemsPrompt,
  pickNoteText,
  quickAddDraft,
  readActionItems,
} from './action-items';

interface NoteTexts {
  selection: string;
  note: string;
}

/** Has the site's AI find what there is to do in a note, and hands it to Quick Add Task. */
export function useActionItems(texts: () => NoteTexts, focusNote: () => void) {
  const settings = useSettingsStore();
  const accounts = useAccountStore();
  const toasts = useToasts();
  const isNoticeOpen = ref(false);
  const isListOpen = ref(false);
  const items = ref<string[]>([]);
  let answerNotice: ((accepted: boolean) => void) | null = null;
  let search: AbortController | null = null;
  let noteAsked = '';
  let offer: number | null = null;

  function withdrawOffer(): void {
    if (offer !== null) toasts.hideToast(offer);
    offer = null;
  }

  function offerItems(): void {
    const { length } = items.value;
    const message = `The AI found ${length === 1 ? 'an action item' : `${length} action items`}`;
    const onClick = () => void (isListOpen.value = true);
    offer = toasts.info(message, { duration: 0, action: { label: 'Show', onClick } });
  }

  /** Who begins to type as the list appears means the note, which then gets that letter, too. */
  function standBackFromTyping(): void {
    const listeners = new AbortController();
    const { signal } = listeners;
    const onKeydown = (event: KeyboardEvent): void => {
      if (!isListOpen.value || !isLetter(event)) return;
      listeners.abort();
      isListOpen.value = false;
      focusNote();
      offerItems();
    };
    window.addEventListener('keydown', onKeydown, { capture: true, signal });
    window.setTimeout(() => listeners.abort(), UNREAD_MS);
  }

  /** Asked once an installation: notes otherwise stay on this computer. */
  async function mayBeSent(): Promise<boolean> {
    if (settings.aiNotepadNoticeAccepted === true) return true;
    isNoticeOpen.value = true;
    const isAccepted = await new Promise<boolean>((resolve) => (answerNotice = resolve));
    if (!isAccepted) return false;
    settings.aiNotepadNoticeAccepted = true;
    settings.saveFields({ aiNotepadNoticeAccepted: true }).catch((error: unknown) => {
      const data = { error: messageOf(error) };
      void useLogger().warn('Notepad', 'Could not remember the AI notice', data);
    });
    return true;
  }

  return {
    isNoticeOpen,
    isListOpen,
    items,
    decideNotice: (accepted: boolean) => answerNotice?.(accepted),

    async findActionItems(): Promise<string[]> {
      const { selection, note } = texts();
      const { text } = pickNoteText(selection, note);
      const { signal } = (search = new AbortController());
      if (!text || !(await mayBeSent())) throw new AIError('aborted');
      withdrawOffer();
      noteAsked = texts().note;
      // Where there is nothing to do, the AI is asked to say nothing.
      const options = { signal, mayBeEmpty: true };
      return readActionItems(await askAI(buildActionItemsPrompt(text), options));
    },

    /** Another account's note comes: neither its site nor its tasks get anything of this one. */
    leaveNote(): void {
      search?.abort();
      withdrawOffer();
      answerNotice?.(false);
      isNoticeOpen.value = isListOpen.value = false;
    },

    showItems(found: string[]): void {
      items.value = found;
      if (found.length === 0) {
        toasts.info("The AI didn't find any action items in this text");
      } else if (texts().note === noteAsked && !isModalOpen()) {
        isListOpen.value = true;
        standBackFromTyping();
      } else {
        // Whoever writes on, here or in another dialog, would write into this one.
        offerItems();
      }
    },

    createTask(chosen: readonly string[]): void {
      const draft = quickAddDraft(chosen);
      if (!draft) return;
      isListOpen.value = false;
      // The app itself may still be on the account before.
      const accountUuid = accounts.currentAccount?.uuid;
      pageBridge().openQuickAddTaskWindow?.({ ...draft, accountUuid });
    },
  };
}
