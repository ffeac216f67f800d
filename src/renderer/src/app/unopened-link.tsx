/*
 * Shows a notice in the corner when a link could not be opened, with its address and a button to
 * copy it. The address is the only state: while it is null, nothing is drawn.
 */
import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { copyText } from "@renderer/util/clipboard";
import { onUnopenedLink } from "@renderer/util/open-external";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

/** Whoever clicked a link that opens nowhere can take its address along. */
export function UnopenedLink() {
  const { t } = useTranslation();
  const [url, setUrl] = useState<string | null>(null);
  // A further link that fails replaces the address shown. The returned function ends the
  // subscription on unmount.
  useEffect(() => onUnopenedLink(setUrl), []);
  if (!url) return null;

  async function copy(address: string) {
    // The notice goes only after a successful copy; otherwise the address stays in sight to be
    // tried again or selected by hand.
    if (await copyText(address)) setUrl(null);
  }

  return (
    <div className="popover toast right-auto left-4">
      <Notice
        variant="bad"
        action={
          <span className="lineup">
            <LinkButton onClick={() => copy(url)}>{t("common.copy")}</LinkButton>
            <LinkButton onClick={() => setUrl(null)}>{t("common.close")}</LinkButton>
          </span>
        }
      >
        {t("common.linkNotOpened")} <span className="wrap-anywhere">{url}</span>
      </Notice>
    </div>
  );
}
