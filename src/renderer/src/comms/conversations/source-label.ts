import type { Translate } from "@shared/i18n/translate";

/** What a source of conversations is called. `account` is a mail account as it is written there. */
export function sourceLabel(t: Translate, key: string, account: string): string {
  if (key.startsWith("email:"))
    return account ? t("commsBrowser.emailAccount", { account }) : t("commsBrowser.email");
  if (key === "messages") return t("commsBrowser.messages");
  return key === "whatsapp" ? "WhatsApp" : key;
}
