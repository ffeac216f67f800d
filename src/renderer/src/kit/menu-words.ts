type MenuKey = Pick<
  KeyboardEvent,
  "key" | "altKey" | "ctrlKey" | "metaKey" | "preventDefault" | "stopPropagation"
>;

const isLetter = ({ key, altKey, ctrlKey, metaKey }: MenuKey) =>
  key.length === 1 && key !== " " && !altKey && !ctrlKey && !metaKey;

/**
 * As if the menu weren't there, a letter leads the focus to where words belong, and so arrives there, too. False where
 * there is no such place.
 */
export function leadsLetterOn(event: MenuKey): boolean {
  if (!isLetter(event)) return false;
  const { activeElement } = document;
  document.body.dispatchEvent(new KeyboardEvent("keydown", { key: event.key, bubbles: true }));
  return document.activeElement !== activeElement;
}

/**
 * Whoever types on while a menu is open means a text: a blank between its words chooses nothing. Where letters don't mark
 * an item either (`ignoresLetters`), nor does the Enter behind them.
 */
export function stopTypedWords(ignoresLetters = false): (event: MenuKey) => void {
  let isTyping = false;
  return (event) => {
    const { key } = event;
    if (isLetter(event)) isTyping = true;
    else if (/^(Arrow|Home|End)/.test(key)) isTyping = false;
    if (!isTyping || !(key === " " || (ignoresLetters && (isLetter(event) || key === "Enter")))) return;
    event.preventDefault();
    event.stopPropagation();
  };
}
