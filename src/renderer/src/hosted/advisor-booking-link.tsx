/*
 * Renders a button that hands the booking page's address to the desktop bridge, to be opened
 * outside the application, and shows a notice below the button when that attempt has failed.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useAttempt } from "@renderer/util/use-attempt";
import { MORLEX_ORIGIN } from "@shared/app/product-name";
import { ArrowUpRight, Calendar } from "lucide-react";
import { useTranslation } from "react-i18next";

const BOOKING_URL = `${MORLEX_ORIGIN}/advisor/book`;

export function AdvisorBookingLink() {
  const { t } = useTranslation();
  // The click passes the whole `openExternal` call to `attempt`; `failed` is all that the
  // rendering reads of its outcome.
  const { failed, attempt } = useAttempt();
  return (
    <>
      <Button
        variant="bare"
        icon={Calendar}
        className="mt-1 -ml-3"
        onClick={() => attempt(() => oruDesktop.system.openExternal(BOOKING_URL))}
      >
        {t("advisorBooking.action")}
        <ArrowUpRight className="icon" />
      </Button>
      {failed && (
        <Notice variant="bad" className="mt-2">
          {t("advisorBooking.openError")}
        </Notice>
      )}
    </>
  );
}
