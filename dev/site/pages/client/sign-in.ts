/** Whoever has signed in in another tab needs no form in this one. */
export function startSignInForm(): void {
  const form = document.querySelector<HTMLFormElement>('form[data-continue]');
  if (!form) return;
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) void goOnWhenSignedIn(form.dataset.continue ?? '/');
  });
}

async function goOnWhenSignedIn(address: string): Promise<void> {
  const response = await fetch('/launchpad/session.json');
  if (response.status === 204) location.replace(address);
}
