import type { Shell } from "@main/shell/shell";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { errorMessage } from "@shared/util/errors";

/** A process without a window must not stay behind. */
export async function endWithError({ app, dialogs, notifications }: Shell, error: unknown): Promise<void> {
  console.error(`[${ORU_DESKTOP_PRODUCT_NAME}] Ends with an error:`, error);
  const [title, body] = [ORU_DESKTOP_PRODUCT_NAME, errorMessage(error)];
  // What keeps the window from opening may keep our own dialogs too.
  await dialogs
    .showError(title, body)
    .catch(() => notifications.show({ title, body }))
    .catch(() => {});
  app.exit(1);
}
