/*
 * Maps file categories to translated labels, for a single category that may be unknown and for the
 * full list of choices.
 */
import type { Choice } from "@renderer/kit/choice";
import { FILE_CATEGORIES, type FileCategory } from "@shared/content/content-model";
import type { TextKey, Translate } from "@shared/i18n/translate";

/**
 * The record type demands a key for each category, so a new one doesn't compile until it has a
 * label.
 */
const LABELS: Record<FileCategory, TextKey> = {
  other: "travelPages.categoryOther",
  confirmation: "travelPages.categoryConfirmation",
  contract: "intake.categoryContract",
  email: "intake.categoryEmail",
  quote: "travelPages.categoryQuote",
  receipt: "travelPages.categoryReceipt",
  invoice: "travelPages.categoryInvoice",
  research: "travelPages.categoryResearch",
  "travel-pack": "travelPages.categoryTravelPack",
};

/**
 * Looks at own keys only; with "in", a string such as "toString" would pass as a category.
 */
const isCategory = (value: string): value is FileCategory => Object.hasOwn(LABELS, value);

/** Empty for a category that only the service knows. */
export const fileCategoryLabel = (category: string, t: Translate): string =>
  isCategory(category) ? t(LABELS[category]) : "";

export const fileCategoryChoices = (t: Translate): Choice<FileCategory>[] =>
  FILE_CATEGORIES.map((value) => ({ value, label: fileCategoryLabel(value, t) }));
