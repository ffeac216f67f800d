import type { FlatRow } from "@shared/records/travel-operations";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { clientPaymentMethods } from "@shared/travel/travel-values";

/** How a card is recognised, as it is typed. */
export const EMPTY_CARD = {
  name: "",
  cardholder: "",
  brand: "",
  last_four: "",
  /** Where the full card is stored. */
  provider: "",
  /** Where the client's permission is recorded. */
  authorization_source: "",
  provider_reference: "",
  expiry_month: "",
  expiry_year: "",
};

type CardDraft = typeof EMPTY_CARD;

const REQUIRED = ["name", "cardholder", "brand", "provider", "authorization_source"] as const;

export const isCardIncomplete = (draft: CardDraft): boolean =>
  REQUIRED.some((key) => !draft[key].trim()) || !/^\d{4}$/.test(draft.last_four);

export const cardValues = (
  { expiry_month: month, expiry_year: year, ...texts }: CardDraft,
  clientId: string,
) => ({
  ...texts,
  expiry_month: month ? Number(month) : null,
  expiry_year: year ? Number(year) : null,
  client_id: clientId,
});

/** The client's card that the reply has and the state before hadn't, unless there are several. */
export function addedCard(
  before: TravelOperationsState,
  after: TravelOperationsState,
  clientId: string,
): FlatRow | undefined {
  const cardsOf = ({ data }: TravelOperationsState) => data.operations.records.payment_reference ?? [];
  const known = new Set(cardsOf(before).map(({ id }) => id));
  const added = clientPaymentMethods(cardsOf(after), clientId).filter(({ id }) => !known.has(id));
  return added.length === 1 ? added[0] : undefined;
}
