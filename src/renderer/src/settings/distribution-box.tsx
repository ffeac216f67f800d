/*
 * Shows the product name with the running version and a button that opens the releases page
 * outside the app.
 */
import { Button } from "@renderer/kit/button";
import { quietly } from "@renderer/store/quietly";
import { openExternal } from "@renderer/util/open-external";
import { MORLEX_ORU_RELEASES_URL, ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { ArrowUpRight } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

export function DistributionBox() {
  const { t } = useTranslation();
  const [version, setVersion] = useState<string>();
  // Until the version arrives, or if it can't be read, it is undefined and filter(Boolean) drops
  // it, so the name stands alone without the separating dot.
  useEffect(() => void quietly(oruDesktop.system.getVersion()).then(setVersion), []);
  return (
    <div className="card flex items-center gap-2 pr-2">
      <div className="min-w-0 flex-1">
        <p className="strong">{[ORU_DESKTOP_PRODUCT_NAME, version].filter(Boolean).join(" · ")}</p>
        <p className="small quiet">{t("settings.distribution.manualAlpha")}</p>
      </div>
      <Button variant="bare" size="short" onClick={() => openExternal(MORLEX_ORU_RELEASES_URL)}>
        {t("settings.distribution.releases")}
        <ArrowUpRight className="icon tiny" />
      </Button>
    </div>
  );
}
