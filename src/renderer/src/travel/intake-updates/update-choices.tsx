import { Button } from "@renderer/kit/button";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useTranslation } from "react-i18next";
import { bookingOptions } from "../plan/booking-options";
import type { OrderedTask } from "./filed-trips";

export type UpdateName = "confirm" | "sent" | "signed" | "fee";

const WITH_FEE = ["invoice", "receipt", "quote", "contract"];

interface UpdateChoicesProps {
  category?: string;
  /** None while it is read. */
  state: TripOperationState | null;
  tasks: OrderedTask[];
  bookingId: string;
  onBooking(id: string): void;
  onUpdate(name: UpdateName): void;
}

/** What a document of this category can be used for. */
export function UpdateChoices({
  category = "",
  state,
  tasks,
  bookingId,
  onBooking,
  onUpdate,
}: UpdateChoicesProps) {
  const { t } = useTranslation();
  const isKnown = tasks.some(({ task }) => task.itemId === bookingId);
  return (
    <Toolbar>
      {category === "confirmation" && (
        <>
          <Select
            aria-label={t("intake.booking")}
            value={isKnown ? bookingId : ""}
            options={[
              { value: "", label: t("intake.booking") },
              ...bookingOptions(
                tasks.map(({ task: { itemId, title, expected } }) => ({ ...expected, id: itemId, title })),
              ),
            ]}
            onChange={onBooking}
          />
          <Button variant="primary" disabled={!isKnown} onClick={() => onUpdate("confirm")}>
            {t("intake.reviewConfirmation")}
          </Button>
        </>
      )}
      {category === "contract" && (
        <>
          <Button disabled={!state} onClick={() => onUpdate("sent")}>
            {t("commercial.recordSent")}
          </Button>
          <Button disabled={!state} onClick={() => onUpdate("signed")}>
            {t("commercial.saveSigned")}
          </Button>
        </>
      )}
      {WITH_FEE.includes(category) && (
        <Button disabled={!state?.setup?.canFees} onClick={() => onUpdate("fee")}>
          {t("intake.reviewFee")}
        </Button>
      )}
    </Toolbar>
  );
}
