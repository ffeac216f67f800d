// How much the requests to the communications host take of what the user types.

export const MAX_TASK_TITLE = 300;
/** Of a person or a topic. */
export const MAX_GROUP_NAME = 150;

export const MAX_RECIPIENTS = 20;
export const MAX_SUBJECT = 500;
export const MAX_REPLY_TEXT = 100_000;

/** The host cuts longer headers of a mail off. */
export const MAX_MAIL_HEADER = 1_000;
