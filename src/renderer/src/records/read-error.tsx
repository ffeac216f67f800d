/*
 * Offers a retry beside the message for a failed read. `useNeedsTelling` decides from the error
 * and the value whether anything shows at all; the button runs the `refresh` of that same read.
 */
import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import type { LiveRead } from "@renderer/util/use-live-read";
import { useTranslation } from "react-i18next";
import { ReadErrorMessage, useNeedsTelling } from "./zol-error-message";

/** Tells of a part that couldn't be read, and reads it again. */
export function ReadError({ error, value, refresh }: Pick<LiveRead<unknown>, "error" | "value" | "refresh">) {
  const { t } = useTranslation();
  if (!useNeedsTelling({ error, value })) return null;
  return (
    <Toolbar>
      <ReadErrorMessage error={error} value={value} />
      <Button size="short" onClick={refresh}>
        {t("zol.refresh")}
      </Button>
    </Toolbar>
  );
}
