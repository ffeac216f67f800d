const decoder = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true });

/** The text of UTF-8 bytes; throws for others. A byte order mark stays, so that the text gives the same bytes again. */
export const strictText = (bytes: Uint8Array): string => decoder.decode(bytes);
