/** A search in the contents of a project's files ends with as many. */
export const MAX_CONTENT_RESULTS = 30;

/** Tells which texts hold what is searched for, in any case. Some systems write "ü" as two characters. */
export function finderOf(searched: string): (text: string) => boolean {
  const wanted = searched.toLowerCase();
  const forms = [...new Set([wanted, wanted.normalize("NFC"), wanted.normalize("NFD")])];
  return (text) => {
    const lowered = text.toLowerCase();
    return forms.some((form) => lowered.includes(form));
  };
}
