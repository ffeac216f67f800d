import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";

/** Under a mode or rules that the user has changed: until they are saved, the agents obey the old ones. */
export function NotInForce() {
  const { t } = useTranslation();
  return (
    <Notice variant="warn" slim>
      {t("permissionRules.notInForce")}
    </Notice>
  );
}
