/** What no address has, and words that follow one without a blank, as Chinese ones do. Its own are names in it, as in "/wiki/北京". */
const END = /[\s<>"“”„«»—…\u3000-\u303f\uff00-\uffef]|(?<![-/=#&_\p{Lo}\p{Lm}\p{M}])\p{Lo}/u;
/** What follows an address in a sentence; a closing bracket may belong to it, as in "/Horta_(Azores)". */
const SENTENCE = /(?:[.,;:!?'’*_~`|\]}]|(?<!\([^\s()]*)\)){1,20}$/;

/** The address of the web that the text begins with, or nothing. */
export function addressIn(text: string): string {
  const end = text.search(END);
  const address = (end < 0 ? text : text.slice(0, end)).replace(SENTENCE, "");
  return /^(?:https?:\/\/|www\.)[^\s/.]/i.test(address) ? address : "";
}

/** Where a link leads that says the address. */
export const hrefOf = (address: string): string => address.replace(/^(?=www\.)/i, "https://");

/** Not within a word, the address of a mail, or another address. */
const START = /(?<![\p{Lu}\p{Ll}\p{N}@/._-])(?=https?:\/\/|www\.)/giu;
const LONGEST = 4096;

/** Where the addresses of the web stand in a text. */
export function addressesIn(text: string): { start: number; address: string }[] {
  let last = 0;
  return Array.from(text.matchAll(START)).flatMap(({ index: start }) => {
    const address = start < last ? "" : addressIn(text.slice(start, start + LONGEST));
    last = Math.max(last, start + address.length);
    return address ? { start, address } : [];
  });
}
