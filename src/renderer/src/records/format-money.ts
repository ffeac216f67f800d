/** An amount in its currency. One that no one knows stands behind the plain number. */
export function formatMoney(amount: number, currency: string, language: string): string {
  try {
    return new Intl.NumberFormat(language, { style: "currency", currency }).format(amount);
  } catch {
    return `${amount.toLocaleString(language)} ${currency}`;
  }
}
