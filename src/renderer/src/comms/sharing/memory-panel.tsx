/*
 * Lets the user choose messages of one conversation and send them to the assistant's memory.
 * Opening the strip runs `preview`, whose records fill `Choice`, and `save` sends the ticked ones
 * after consent. When a save fails for want of a connection, the store sets `needsReconnect` and
 * the panel offers a new sign-in. The state of that sign-in comes from `useSignIn` and not from
 * the memory store, so two sources decide what is shown here.
 */
import { useSignIn } from "@renderer/hosted/sign-ins";
import { useServiceOrigin } from "@renderer/hosted/use-service-origin";
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Disclosure } from "@renderer/kit/disclosure";
import { Notice } from "@renderer/kit/notice";
import { showHidden } from "@renderer/kit/show-hidden";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { localTime } from "@renderer/util/local-time";
import { openExternal } from "@renderer/util/open-external";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { DeviceAuthorization } from "@shared/hosted/sign-in";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { Conversation } from "../conversations/conversation";
import type { requestComms } from "../request";
import { failureText } from "./failure-text";
import { createMemory, type Memory } from "./memory";
import { Strip } from "./strip";

interface CommsMemoryPanelProps {
  /** Another conversation needs another panel: give it the id as its `key`. */
  conversation: Conversation;
  request: typeof requestComms;
}

/** Lets the assistant remember the messages that the user picks. */
export function CommsMemoryPanel({ conversation, request }: CommsMemoryPanelProps) {
  const { t } = useTranslation();
  const { id } = conversation;
  // Created once per mount with the first `id`, which also names the place where the unticked
  // messages are kept.
  const [memory] = useState(() => createMemory(id, request));
  const { open, busy, records, error, notice, needsReconnect } = useStore(memory.store);
  // While an authorization is pending, `SignIn` takes the place of the reconnect button, so a
  // second sign-in can't be started from here.
  const { authorization } = useSignIn(PERSONAL_CONTENT_WORKSPACE_ID);
  // Only a fallback: `reconnect` prefers the origin that the personal space is already bound to.
  const serviceOrigin = useServiceOrigin();

  // Stands below the hooks because React needs the same hooks in the same order at each render. A
  // conversation with an empty id has nothing to preview or save.
  if (!id) return null;
  // The empty text waits until nothing is running and no error is set, so a list that couldn't be
  // read doesn't pass for an empty one. An error can carry both parts: a save that fails with
  // "offline" gives the general `error` text followed by the sentence for that code, joined by a
  // space.
  return (
    <Strip
      open={open}
      openLabel={t("commsMemory.open")}
      title={t("commsMemory.title")}
      closeLabel={t("commsMemory.close")}
      busy={busy}
      onOpen={memory.preview}
      onClose={memory.close}
    >
      <p className="soft">{t("commsMemory.privacy")}</p>
      {busy && <Waiting>{t("commsMemory.checking")}</Waiting>}
      {!busy && records.length === 0 && !error && <p className="quiet">{t("commsMemory.empty")}</p>}
      {records.length > 0 && <Choice memory={memory} />}
      {error && (
        <Notice variant="bad">
          {[error.text && t(`commsMemory.${error.text}`), error.words && failureText(error.words, t)]
            .filter(Boolean)
            .join(" ")}
        </Notice>
      )}
      {needsReconnect && !authorization && (
        <Button disabled={busy} onClick={() => memory.reconnect(serviceOrigin)}>
          {t("commsMemory.reconnectAction")}
        </Button>
      )}
      {authorization && <SignIn authorization={authorization} />}
      {notice && (
        <Notice variant={notice.text === "saved" ? "good" : "info"}>
          {t(`commsMemory.${notice.text}`, { count: notice.count })}
        </Notice>
      )}
    </Strip>
  );
}

function Choice({ memory }: { memory: Memory }) {
  const { t, i18n } = useTranslation();
  const { records, selected, confirmed, busy } = useStore(memory.store);
  // The time inside each value is swapped for the local form before `showHidden` runs over the
  // whole label. The replacement is a function so that a `$` in it would be inserted literally.
  // Only the label changes: `save` sends the original `value` as `seen`, which must stay untouched
  // for the host to compare.
  return (
    <>
      <fieldset className="grid gap-2">
        <legend className="label">{t("commsMemory.select")}</legend>
        {records.map(({ id, at, value }) => (
          <Checkbox
            key={id}
            className="wrap-anywhere"
            checked={selected.includes(id)}
            label={showHidden(value.replace(at, () => localTime(at, i18n.language)))}
            onChange={(isSelected) => memory.select(id, isSelected)}
          />
        ))}
      </fieldset>
      <Checkbox checked={confirmed} label={t("commsMemory.confirm")} onChange={memory.confirm} />
      <Button variant="primary" disabled={busy || !confirmed || selected.length === 0} onClick={memory.save}>
        {t("commsMemory.remember", { count: selected.length })}
      </Button>
    </>
  );
}

function SignIn({ authorization }: { authorization: DeviceAuthorization }) {
  const { t } = useTranslation();
  const { userCode, verificationUri, browserUrl } = authorization;
  // The code starts unfolded when there is no `browserUrl`, since the user then has to see it.
  // Otherwise it stays folded as a fallback.
  return (
    <div className="grid gap-1">
      <Toolbar>
        <Waiting>{t("commsMemory.reconnectWaiting")}</Waiting>
        <Button onClick={() => openExternal(verificationUri)}>{t("commsMemory.openBrowser")}</Button>
      </Toolbar>
      <Disclosure variant="slight" title={t("commsMemory.codeFallback")} defaultOpen={!browserUrl}>
        <code className="title code select-all tracking-wider">{userCode}</code>
      </Disclosure>
    </div>
  );
}
