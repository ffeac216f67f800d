type MenuKey = Pick<
  KeyboardEvent,
  "key" | "altKey" | "ctrlKey" | "metaKey" | "preventDefault" | "stopPropagation"
>;

/**
 * Whoever types on while a menu is open means a text: a blank between its words chooses nothing. Where letters don't mark
 * an item either (`ignoresLetters`), nor does the Enter behind them.
 */
export function stopTypedWords(ignoresLetters = false): (event: MenuKey) => void {
  let isTyping = false;
  return (event) => {
    const { key, altKey, ctrlKey, metaKey } = event;
    const isLetter = key.length === 1 && key !== " " && !altKey && !ctrlKey && !metaKey;
    if (isLetter) isTyping = true;
    else if (/^(Arrow|Home|End)/.test(key)) isTyping = false;
    if (!isTyping || !(key === " " || (ignoresLetters && (isLetter || key === "Enter")))) return;
    event.preventDefault();
    event.stopPropagation();
  };
}
