import { defineStore } from 'pinia';
import { ref } from 'vue';

/** What a page knows of the timers. */
export const useTimerStore = defineStore('timer', () => {
  /** The live-update socket is signed in: changes made elsewhere arrive by themselves. */
  const websocketAuthenticated = ref(false);

  function setWebSocketAuthenticated(isAuthenticated: boolean): void {
    websocketAuthenticated.value = isAuthenticated;
  }

  return { websocketAuthenticated, setWebSocketAuthenticated };
});
