/** Fixed, so that a plan doesn't count as changed on a computer of another language. */
export const compareTexts = new Intl.Collator("en").compare;
