/** A failure whose message was written for the user. */
export class UserMessageError extends Error {}
