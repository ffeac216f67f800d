/*
 * Draws a strip that offers a newer version, with a link that opens the download address
 * externally and a button to dismiss it. Both the update and its dismissal live in the app store,
 * so a dismissed banner stays away even if this component is mounted anew.
 */
import { LinkButton } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { useAppStore } from "@renderer/store/app-store";
import { openExternal } from "@renderer/util/open-external";
import { CircleArrowDown, X } from "lucide-react";
import { Trans, useTranslation } from "react-i18next";

export function UpdateBanner() {
  const { t } = useTranslation();
  // Dismissal is folded into null, so the one check below covers a dismissed update, missing
  // information and a version that is up to date.
  const update = useAppStore((state) => (state.updateDismissed ? null : state.updateInfo));
  const dismissUpdate = useAppStore((state) => state.dismissUpdate);
  if (!update?.updateAvailable) return null;

  const { latestVersion, currentVersion, url } = update;
  return (
    <div role="status" className="flex flex-none items-center gap-3 bg-(--tint-info) py-1 pr-2 pl-4">
      <CircleArrowDown className="icon text-tone" />
      <p className="cut">
        <Trans
          i18nKey="app.updateBanner.available"
          values={{ latestVersion, currentVersion }}
          components={{ strong: <strong className="strong" /> }}
        />
      </p>
      <LinkButton className="flex-none font-medium" onClick={() => openExternal(url)}>
        {t("app.updateBanner.downloadButton")}
      </LinkButton>
      <IconButton
        icon={X}
        size="short"
        className="ml-auto"
        label={t("app.updateBanner.dismissAriaLabel")}
        tooltip={t("common.dismiss")}
        onClick={dismissUpdate}
      />
    </div>
  );
}
