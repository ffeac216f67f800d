/*
 * Passes a reference through `referenceIdentity` and stores the result, replacing whatever the
 * preview showed before.
 */
import { type ContentReference, referenceIdentity } from "@shared/content/workspace-references";
import { useReferencePreview } from "./previewed-reference";

export function openReference(reference: ContentReference): void {
  useReferencePreview.setState({ reference: referenceIdentity(reference) });
}
