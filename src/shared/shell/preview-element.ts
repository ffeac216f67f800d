/**
 * The page shows a local file in isolation with `<oru-preview partition="preview" src="file:///…">`.
 * The element is as large as its styles make it; a new `src` loads a new view.
 */
export const PREVIEW_ELEMENT = "oru-preview";

export const HTML_PREVIEW_PARTITION = "preview";
export const PDF_PREVIEW_PARTITION = "persist:pdf-preview";

/** How the element's frame must be made; the host decides. */
export interface PreviewFrame {
  token: string;
  url: string;
  /** The frame's `sandbox` attribute; the PDF viewer refuses to run under any. */
  sandbox: string | undefined;
}
