/** Whether the user has asked the system for less motion; styles ask for themselves. */
export const wantsLessMotion = (): boolean =>
  window.matchMedia('(prefers-reduced-motion: reduce)').matches;
