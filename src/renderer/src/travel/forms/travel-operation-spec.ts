import type { Choice } from "@renderer/kit/choice";
import type { TRAVEL_ACTIONS, TravelOperations } from "@shared/records/travel-operations";
import type { FormSubjectProps } from "./form-subject";

export interface TravelOperationField {
  key: string;
  label: string;
  /** One line of text unless given. */
  type?: "select" | "textarea" | "number" | "date";
  required?: boolean;
  /** Of a select. */
  options?: Choice[];
  /** Of a number: what it counts, where that isn't money. */
  unit?: string;
  /** Of a number. */
  min?: number;
  max?: number;
  /** An amount's depends on its currency. */
  step?: string | ((values: TravelFormValues) => string);
  hint?: string;
  /** Of a text: whether it still says what nobody has typed. */
  isMadeUp?(values: TravelFormValues): boolean;
  /** What else the form says once this is entered. */
  brings?(value: string, values: TravelFormValues): TravelFormValues | null;
}

/** What the user has entered, by the field's key, as the controls give it. */
export type TravelFormValues = Record<string, string>;

/** One change to an agency's money, time or decisions that plain fields are enough for. */
export interface TravelOperationSpec {
  action: (typeof TRAVEL_ACTIONS)[number];
  title: string;
  hint?: string;
  /** What is changed, where the title alone doesn't tell. Others may change it while the form is open. */
  subject?(now: TravelOperations): FormSubjectProps;
  fields: TravelOperationField[];
  initial?: TravelFormValues;
  /** Makes what is sent. It may fail, and then nothing is sent. */
  build?(values: TravelFormValues): Record<string, unknown>;
  /** What to say when the values are refused, where more is known than that they are. */
  invalidHint?(values: TravelFormValues, now: TravelOperations): string | undefined;
  /** Without `build`, sent over what was entered. */
  extra?: Record<string, unknown>;
  /** The same form as somebody else's change would make it. Without this, it stays as it was opened. */
  remade?(records: Records): TravelOperationSpec;
}

type Records = TravelOperations["records"];

export const madeFrom = (
  records: Records,
  make: (records: Records) => TravelOperationSpec,
): TravelOperationSpec => ({ ...make(records), remade: make });
