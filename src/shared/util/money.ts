/**
 * Browsers don't agree on the decimals of forints, rupiahs, pesos, rupees and dinars, and amounts are stored in the smallest
 * unit. These have none, whichever browser reads them.
 */
const WITHOUT_DECIMALS = ["HUF", "IDR", "COP", "PKR", "RSD"];

const formats = new Map<string, Intl.NumberFormat>();

/** Kept, since a list of payments needs it for each row. Fails for a text that can't be a currency's code. */
function currencyFormat(language: string, currency: string): Intl.NumberFormat {
  const key = `${language} ${currency}`;
  const known = formats.get(key);
  if (known) return known;
  const decimals = WITHOUT_DECIMALS.includes(currency.toUpperCase()) ? 0 : undefined;
  const format = new Intl.NumberFormat(language, {
    style: "currency",
    currency,
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  });
  formats.set(key, format);
  return format;
}

/** How many of the smallest unit make one: 100 cents, 1 yen. Fails for a text that can't be a currency's code. */
export function moneyScale(currency: string): number {
  return 10 ** (currencyFormat("en", currency).resolvedOptions().maximumFractionDigits ?? 2);
}

/** An amount in its currency. One that no one knows stands behind the plain number. */
export function formatMoney(amount: number, currency: string, language: string): string {
  try {
    return currencyFormat(language, currency).format(amount);
  } catch {
    return `${amount.toLocaleString(language)} ${currency}`.trim();
  }
}
