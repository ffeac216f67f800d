import { Item } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { OutsideLink } from "@renderer/kit/outside-link";
import { Waiting } from "@renderer/kit/waiting";
import { localTime } from "@renderer/util/local-time";
import { webLink } from "@renderer/util/web-link";
import { ChevronDown, ChevronRight } from "lucide-react";
import { memo, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { requestComms } from "../request";
import type { Feed } from "./feed";
import { MailContent } from "./mail-content";
import type { Message } from "./message";
import { MessageDetails } from "./message-details";
import { DraftComposer } from "./reply-composer";

interface MailMessageProps {
  message: Message;
  reader: Feed;
  /** Of the conversation, for a mail without a subject. */
  name: string;
  request: typeof requestComms | undefined;
}

/** Once the wheel has gone on with the page, what stands above the reader may cover whose conversation it is. */
function uncoverName(reader: HTMLElement | null): void {
  const name = reader?.firstElementChild;
  if (!name) return;
  const { left, top } = name.getBoundingClientRect();
  if (!name.contains(document.elementFromPoint(left + 1, top + 1))) reader.parentElement?.scrollIntoView();
}

/** Only the list scrolls for the mail: above it stands whose conversation it is, and may cover the beginning of the list. */
function showAtTop(mail: HTMLElement, clickedAt: number): void {
  const list = mail.closest("ul")?.parentElement;
  if (!list) return;
  // One that opens by itself may come late, when the user reads something else on the page.
  if (clickedAt) uncoverName(list.closest("section"));
  const { left, top } = list.getBoundingClientRect();
  let highest = clickedAt;
  while (highest > top && list.contains(document.elementFromPoint(left + 1, highest - 8))) highest -= 8;
  // The browser would hold on to what stood here before, and follow that down once the mail's text has come.
  list.style.overflowAnchor = "none";
  list.scrollTop += mail.getBoundingClientRect().top - Math.max(highest, top);
  list.style.overflowAnchor = "";
}

/** One mail of a thread: a line of it, and all of it once it is open. */
export const MailMessage = memo(function MailMessage({ message, reader, ...rest }: MailMessageProps) {
  const { t, i18n } = useTranslation();
  const { id } = message;
  const isOpen = useStore(reader.store, ({ opened }) => id !== "" && opened === id);
  const head = useRef<HTMLDivElement>(null);
  const clickedAt = useRef(0);
  useLayoutEffect(() => {
    if (isOpen && head.current) showAtTop(head.current, clickedAt.current);
  }, [isOpen]);
  function toggle() {
    clickedAt.current = head.current?.getBoundingClientRect().top ?? 0;
    reader.toggle(id);
  }

  return (
    <li className="border-b border-border py-1">
      <div ref={head}>
        <Item
          as="div"
          className="px-0"
          icon={isOpen ? ChevronDown : ChevronRight}
          title={message.sender || t("commsPerson.unknownSender")}
          expanded={isOpen}
          onOpen={toggle}
        >
          <span className="small quiet cut">
            {localTime(message.at, i18n.language)} · {message.account}
          </span>
          {!isOpen && <span className="soft cut">{message.text}</span>}
        </Item>
      </div>
      {isOpen && (
        <div className="grid grid-cols-[minmax(0,1fr)] gap-3 pb-3 pl-7">
          <OpenMail id={id} message={message} reader={reader} {...rest} />
          <MessageDetails id={id} reader={reader} />
        </div>
      )}
    </li>
  );
});

function OpenMail({ id, message, reader, name, request }: MailMessageProps & { id: string }) {
  const { t } = useTranslation();
  const mail = useStore(reader.store, ({ mails }) => mails[id]);
  if (mail === undefined)
    return (
      // With room for its text: the last mails of a thread could not stand at the top otherwise.
      <div className="min-h-screen">
        <Waiting>{t("commsPerson.loadingEmail")}</Waiting>
      </div>
    );
  if (mail === null)
    return (
      <>
        <Notice variant="warn">{t("commsPerson.fullEmailUnavailable")}</Notice>
        <p className="read whitespace-pre-wrap wrap-anywhere">{message.text}</p>
        <SourceLink url={message.url} />
      </>
    );
  return (
    <>
      <MailContent mail={mail} name={name} reader={reader} />
      <SourceLink url={mail.url} />
      {request && <DraftComposer email={mail} isOwn={message.from_me} reader={reader} request={request} />}
    </>
  );
}

function SourceLink({ url }: { url: string }) {
  const { t } = useTranslation();
  const address = webLink(url);
  return address && <OutsideLink address={address}>{t("commsPerson.openInSource")}</OutsideLink>;
}
