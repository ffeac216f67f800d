import { type ContentReference, referenceIdentity } from "@shared/content/workspace-references";
import { create } from "zustand";

/** What the reference preview is asked to show. */
export const useReferencePreview = create<{ reference: ContentReference | null }>()(() => ({
  reference: null,
}));

export function openReference(reference: ContentReference): void {
  useReferencePreview.setState({ reference: referenceIdentity(reference) });
}
