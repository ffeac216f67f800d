/** What follows the number of a day, in English and German: "1. May", "1. 5. 2027". Such a number is none of a list's item. */
export const MONTH =
  /^(?:Jan(?:uary?)?|Jän(?:ner)?|Feb(?:ruary?)?|Mar(?:ch)?|März?|Apr(?:il)?|Ma[iy]|Jun[ei]?|Jul[iy]?|Aug(?:ust)?|Sept?(?:ember)?|O[ck]t(?:ober)?|Nov(?:ember)?|De[cz](?:ember)?|\d{1,2}\.)(?![\p{L}\d])/iu;
