const encoder = new TextEncoder();

/** How many bytes the text takes when it is written or sent. */
export const utf8Length = (text: string): number => encoder.encode(text).length;
