/** One thing of a list, such as a line of a page or a row of a table. */
export interface Entry {
  /** By this it is the same one in each version of the list. */
  key: string;
  /** All that somebody could have changed in it. */
  version: string;
  /** What follows and is deeper belongs to it, as the lines of a day do to their heading. */
  depth: number;
  /** Whether it goes on with what it follows, as an item does with its list. */
  isItem?: boolean;
}
