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
