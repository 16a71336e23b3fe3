const LONGEST_MESSAGE = 200;

/** A sentence for the person, from whatever the updater says. */
export function updateErrorText(message: string): string {
  if (!message) return "Couldn't update. Try again later.";
  // First: any number can stand in a checksum.
  if (/checksum/i.test(message)) {
    return "The update arrived damaged, so it wasn't installed. Try again.";
  }
  if (message.includes('ENOSPC')) {
    return "There isn't enough space on this computer's disk for the update.";
  }
  if (/ENOTFOUND|ETIMEDOUT|ECONNREFUSED|ECONNRESET|net::ERR_/.test(message)) {
    return "Couldn't reach the update server. Check your connection and try again.";
  }
  if (message.includes('APPIMAGE')) {
    return 'Automatic updates need the app to be launched from its AppImage. Download the latest AppImage instead.';
  }
  if (/403|404/.test(message)) {
    return 'No update has been published for this update channel yet. Try again later.';
  }
  if (message.length <= LONGEST_MESSAGE) return message;
  const beginning = message.split(/[.{[\n]/, 1)[0]?.trim();
  return beginning
    ? `${beginning}. Please try again later.`
    : 'An error occurred while checking for updates. Please try again later.';
}
