import { NotBuilt } from "@renderer/kit/not-built";
import type { ZolModel, ZolQuery } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";

interface TripPeopleProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  /** Lists who is assigned to it. */
  query: ZolQuery;
  /** Only how many there are, and the first of them. */
  compact?: boolean;
}

/** The people of a trip. */
export function TripPeople(_props: TripPeopleProps) {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="record-people" name={t("tripPage.people")} />;
}
