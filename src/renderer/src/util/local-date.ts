/** The day by the user's own clock, written as "2027-06-12". */
export function localDate(date = new Date()): string {
  const parts = [date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, "0"));
  return [String(date.getFullYear()).padStart(4, "0"), ...parts].join("-");
}
