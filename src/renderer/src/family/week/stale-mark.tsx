import { own } from "@renderer/records/display-value";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";

/** After the words about a record that its source may have changed since. */
export function StaleMark({ of: { values } }: { of: ZolRecord }) {
  const { t } = useTranslation();
  return own(values, "stale") ? (
    <>
      {" · "}
      <span className="text-warn">{t("family.stale")}</span>
    </>
  ) : null;
}
