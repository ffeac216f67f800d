/*
 * Shows how far the trip's contract is and how many fees are set up. Both come from the state that
 * TripStateCard hands to the child function, and the card and its link lead to the fees tab.
 */
import { LinkButton } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { CONTRACT_STATUS } from "@renderer/travel/money/commercial/contract-labels";
import { contractStatus } from "@shared/travel/trip-commercial";
import { Check, FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { TripStateCard, type TripWidgetProps } from "./trip-page";

/** Whether the contract is signed, and what the agency earns. */
export function CommercialCard(props: TripWidgetProps) {
  const { t } = useTranslation();
  return (
    <TripStateCard {...props} title="tripPage.commercial" tab="fees">
      {({ data, setup }) => {
        // Worked out from the contract events on each render. The status picks the label from
        // CONTRACT_STATUS, and "signed" alone gets the check mark. Without a setup the fees count
        // as 0.
        const status = contractStatus(data.contractEvents);
        return (
          <>
            <Items>
              <Item
                lead={
                  status === "signed" ? (
                    <Check className="icon good" />
                  ) : (
                    <FileText className="icon text-dim" />
                  )
                }
                title={t(CONTRACT_STATUS[status])}
              >
                <span className="small quiet">{t("tripPage.fees", { count: setup?.fees.length ?? 0 })}</span>
              </Item>
            </Items>
            <LinkButton onClick={() => props.trip.openTab("fees")}>{t("tripPage.openCommercial")}</LinkButton>
          </>
        );
      }}
    </TripStateCard>
  );
}
