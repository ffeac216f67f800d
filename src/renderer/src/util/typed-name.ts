/** Whether somebody may have looked for the name by what they typed: the beginning of one of its words. */
export function isBegunName(typed: string, name: string): boolean {
  const words = (text: string) =>
    ` ${text
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]+/gu, " ")
      .trim()}`;
  return words(name).includes(words(typed));
}
