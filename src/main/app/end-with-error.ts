import type { Shell } from "@main/shell/shell";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { errorMessage } from "@shared/util/errors";

/** A process without a window must not stay behind. */
export async function endWithError({ app, dialogs }: Shell, error: unknown): Promise<void> {
  console.error(`[${ORU_DESKTOP_PRODUCT_NAME}] Ends with an error:`, error);
  // Where no dialog can be shown, the console has to do.
  await dialogs.showError(ORU_DESKTOP_PRODUCT_NAME, errorMessage(error)).catch(() => {});
  app.exit(1);
}
