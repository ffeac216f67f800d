/*
 * Renders the sharing strip of one conversation, from the first look at what would be copied to
 * the shares that exist. Opening the strip runs `review`, which fills the store with a catalog and
 * a preview. The store then decides what is shown: existing shares if there are some, otherwise
 * the form for a new one. Errors and notices of all these steps come out of the same store.
 */
import { HostedConnectionPanel } from "@renderer/hosted/hosted-connection-panel";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { Waiting } from "@renderer/kit/waiting";
import { useAppStore } from "@renderer/store/app-store";
import type { Provider } from "@shared/comms/share-providers";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { Conversation } from "../conversations/conversation";
import type { requestComms } from "../request";
import { moment } from "../times";
import { AttachedShare } from "./attached-share";
import { attachedShares, createClientShare, type SharePreview, shareProvider } from "./client-share";
import { failureText, needsSignIn } from "./failure-text";
import { ShareForm } from "./share-form";
import { Strip } from "./strip";

interface CommsClientSharePanelProps {
  /** Another conversation needs another panel: give it the id as its `key`. */
  conversation: Conversation;
  /**
   * Handed on to `createClientShare` at the first render only, so a different function passed
   * later is not picked up.
   */
  request: typeof requestComms;
}

/** Copies a conversation to the team of a client, once the user has seen what that means and agreed. */
export function CommsClientSharePanel({ conversation, request }: CommsClientSharePanelProps) {
  // Undefined when the channel has no provider or `chat_id` doesn't fit that provider's pattern,
  // and then nothing is rendered. The check stands apart from `SharePanel` so that the hooks there
  // run unconditionally and no store is made for a conversation that can't be shared.
  const provider = shareProvider(conversation);
  return provider && <SharePanel conversation={conversation} provider={provider} request={request} />;
}

function SharePanel({
  conversation,
  provider,
  request,
}: CommsClientSharePanelProps & { provider: Provider }) {
  const { t } = useTranslation();
  // The initializer runs once per mount, so the store stays bound to the first conversation. That
  // is why the `key` matters: without it, a new conversation would be shown with the old one's
  // preview and consents.
  const [share] = useState(() => createClientShare(conversation, provider, request));
  const { open, busy, catalog, preview, error, notice } = useStore(share.store);
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  // Matches chat id and account together, so a share of the same chat from another account is left
  // out. Empty until `review` has read a catalog.
  const attached = attachedShares(conversation, catalog);
  const isGroup = provider === "whatsapp";
  // The form needs a preview and no existing share, so it gives way to `AttachedShare` as soon as
  // `attach` has reread the catalog. Retry appears only without a preview: a failed first `review`
  // offers it, whereas after a failed `attach` the preview is still there and the user repeats the
  // step from the form.
  return (
    <Strip
      open={open}
      openLabel={t(isGroup ? "commsClientShare.open" : "commsClientShare.indexedOpen")}
      title={t(isGroup ? "commsClientShare.title" : "commsClientShare.indexedTitle")}
      closeLabel={t("commsClientShare.close")}
      busy={busy}
      onOpen={share.review}
      onClose={share.close}
    >
      <p className="soft">{t(isGroup ? "commsClientShare.privacy" : "commsClientShare.indexedPrivacy")}</p>
      {busy && <Waiting>{t("commsClientShare.checking")}</Waiting>}
      {preview && <Preview preview={preview} />}
      {attached.map((each) => (
        <AttachedShare key={each.id} share={share} attached={each} />
      ))}
      {preview && attached.length === 0 && <ShareForm share={share} />}
      {error && <Notice variant="bad">{failureText(error, t)}</Notice>}
      {needsSignIn(error) && workspaceId && <HostedConnectionPanel workspaceId={workspaceId} />}
      {error && !preview && <Button onClick={share.review}>{t("common.retry")}</Button>}
      {notice && (
        <Notice variant={notice === "syncFailed" ? "warn" : "good"}>{t(`commsClientShare.${notice}`)}</Notice>
      )}
    </Strip>
  );
}

function Preview({ preview }: { preview: SharePreview }) {
  const { t, i18n } = useTranslation();
  const { chatName, sourceAccountId, chatId, count, senders, coverageNote } = preview;
  const unknown = t("commsClientShare.unknown");
  // Falls back to the unknown label when `moment` gives empty text, so the range never has a blank
  // end.
  const when = (at: string) => moment(at, i18n.language) || unknown;
  return (
    <div className="grid gap-1 wrap-anywhere">
      <p className="strong">
        {chatName} · {sourceAccountId}
      </p>
      <p className="small quiet">{t("commsClientShare.groupId", { id: chatId })}</p>
      <p>
        {t("commsClientShare.range", {
          messageCount: count,
          first: when(preview.firstAvailableAt),
          last: when(preview.lastAvailableAt),
        })}
      </p>
      <p>{t("commsClientShare.senders", { names: senders?.join(", ") ?? unknown })}</p>
      <p className="warn">
        {coverageNote} {t("commsClientShare.coverageWarning")}
      </p>
    </div>
  );
}
