import type { Panel } from "./panel";
import { classificationReply, consentReply } from "./section-replies";

/** Has the older messages looked through for what needs the user, unless that is still to be allowed. */
export function processOlder({ store, request, change, load }: Panel): Promise<boolean> {
  store.setState({ note: (t) => t("commsHome.classifying") });
  return change(
    async () => {
      const reply = await request({ kind: "classifyOlder" });
      const { operation, classification } = classificationReply.parse(reply);
      if (operation === "ai_consent_required") {
        store.setState({ consent: false, note: (t) => t("commsHome.aiConsentRequired") });
        return;
      }
      const figures = { count: classification.processed, calls: classification.calls };
      store.setState({ note: (t) => t("commsHome.processed", figures) });
      await load();
    },
    (t) => t("commsHome.classifyFailed"),
  );
}

/** Allows the classification service to see the user's mail, or takes that back. */
export function allowClassification({ store, request, change }: Panel, allowed: boolean): Promise<boolean> {
  store.setState({ note: null });
  return change(
    async () => {
      const kind = allowed ? "aiConsentGrant" : "aiConsentRevoke";
      const consent = consentReply.parse(await request({ kind, confirm: true })).gmail;
      const note = consent ? "commsHome.aiConsentGranted" : "commsHome.aiConsentTitle";
      store.setState({ consent, note: (t) => t(note) });
    },
    (t) => t("commsHome.aiConsentFailed"),
  );
}
