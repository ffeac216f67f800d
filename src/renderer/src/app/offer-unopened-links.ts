import { useAppStore } from "@renderer/store/app-store";
import { copyText } from "@renderer/util/clipboard";
import { onUnopenedLink } from "@renderer/util/open-external";
import { t } from "@shared/i18n/translate";

/** Whoever clicked a link that opens nowhere can take its address along. Returns the undo. */
export const offerUnopenedLinks = () =>
  onUnopenedLink(async (url) => {
    const confirmLabel = t("contextMenu.copyLink");
    const message = t("common.linkNotOpened");
    if (await useAppStore.getState().requestConfirm({ message, detail: url, confirmLabel }))
      await copyText(url);
  });
