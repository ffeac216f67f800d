const SIGN = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu;

/** The index finds a word by its beginning, and a whole Chinese sentence would be one word. */
export const signsApart = (text: string) => text.normalize().replace(SIGN, " $& ");
