/*
 * Renders one mail in full from its parsed reply: heading, address rows, time, body, a notice if
 * the body was cut, then attachments and links. MailContent hands each helper its slice of the
 * mail; only MailBody also needs the reader, whose store decides whether quoted text is shown. The
 * body is framed HTML or plain text, while links are offered separately as buttons that open
 * outside the app.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Meta } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Tag } from "@renderer/kit/tag";
import { localTime } from "@renderer/util/local-time";
import { openExternal } from "@renderer/util/open-external";
import { webLink } from "@renderer/util/web-link";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { Feed } from "./feed";
import { hasQuotes, mailDocument } from "./mail-document";
import type { Mail } from "./message";

interface MailContentProps {
  mail: Mail;
  /** Of the conversation, for a mail without a subject. */
  name: string;
  reader: Feed;
}

export function MailContent({ mail, name, reader }: MailContentProps) {
  const { t, i18n } = useTranslation();
  // From and to have a row even when empty; cc has one only when it holds something. The label
  // doubles as the React key, so no two labels may read the same.
  const headers = [
    { label: t("commsPerson.from"), value: mail.from },
    { label: t("commsPerson.to"), value: mail.to },
    ...(mail.cc ? [{ label: t("commsPerson.cc"), value: mail.cc }] : []),
  ];
  return (
    <>
      <div>
        <h3 className="read strong wrap-anywhere">{mail.subject || name}</h3>
        {headers.map(({ label, value }) => (
          <p key={label} className="small soft wrap-anywhere">
            {label}: {value}
          </p>
        ))}
        <p className="small quiet">
          {localTime(mail.at, i18n.language)} · {mail.account_address}
        </p>
      </div>
      <MailBody mail={mail} reader={reader} />
      {mail.body_truncated && <Notice variant="warn">{t("commsPerson.bodyTruncated")}</Notice>}
      <Attachments attachments={mail.attachments} />
      <Links links={mail.links} />
    </>
  );
}

/** Whatever the sender wrote stays in a frame that runs nothing, loads nothing and leads nowhere. */
function MailBody({ mail, reader }: Pick<MailContentProps, "mail" | "reader">) {
  const { t } = useTranslation();
  // Kept in the reader's store and not here, so the choice outlasts this component. Changing it
  // gives the frame a new srcDoc, which loads the document again.
  const showsQuotes = useStore(reader.store, (state) => state.showsQuotes);
  const html = mail.body_html;
  // An empty body_html falls back to the plain text, where pre-wrap keeps the sender's line
  // breaks.
  if (!html) return <p className="read whitespace-pre-wrap wrap-anywhere">{mail.text}</p>;
  return (
    <>
      <iframe
        title={t("commsPerson.emailBody")}
        sandbox=""
        referrerPolicy="no-referrer"
        srcDoc={mailDocument(html, showsQuotes)}
        className="h-96 w-full rounded-control border border-border bg-[white]"
      />
      {hasQuotes(html) && (
        <Button size="short" className="justify-self-start" onClick={reader.toggleQuotes}>
          {t(showsQuotes ? "commsPerson.hideQuote" : "commsPerson.showQuote")}
        </Button>
      )}
    </>
  );
}

function Attachments({ attachments }: Pick<Mail, "attachments">) {
  const { t } = useTranslation();
  if (attachments.length === 0) return null;
  // Keyed by index because two attachments may share a name. One without a name shows its type
  // instead, such as "application/pdf".
  return (
    <Meta>
      {attachments.map(({ name, mime_type }, index) => (
        <Tag key={index}>
          {name || mime_type} · {t("commsPerson.previewUnavailable")}
        </Tag>
      ))}
    </Meta>
  );
}

function Links({ links }: Pick<Mail, "links">) {
  const { t } = useTranslation();
  if (links.length === 0) return null;
  return (
    <Disclosure variant="plain" title={t("commsPerson.emailLinks", { count: links.length })}>
      <ul className="grid gap-1">
        {links.map(({ label, url }, index) => {
          // A link for which webLink gives nothing gets no row. The label is free text and may
          // differ from the target, so the tooltip shows the very address that openExternal
          // receives.
          const address = webLink(url);
          return (
            address && (
              <li key={index}>
                <LinkButton
                  className="text-left wrap-anywhere"
                  data-tooltip={address}
                  onClick={() => openExternal(address)}
                >
                  {label || address}
                </LinkButton>
              </li>
            )
          );
        })}
      </ul>
    </Disclosure>
  );
}
