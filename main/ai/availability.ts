/** The setting `aiFeaturesEnabled` changed. No AI feature runs yet that would have to follow. */
export function notifySwitchChanged(): void {}
