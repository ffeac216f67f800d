/*
 * Lets the user pick an earlier revision of a page and read its text. Opening the section mounts
 * the part that reads the list of revisions, and choosing one mounts another part that reads that
 * revision. A page stored as JSON is reduced to its body, with its mentions turned into Markdown
 * links. A failed read and an unreadable body end in the same notice.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { StoredText } from "@renderer/kit/stored-text";
import { localTime } from "@renderer/util/local-time";
import { type PageDocument, validPageDocument } from "@shared/content/page-document";
import { blockInline, flattenBlocks } from "@shared/content/reference-blocks";
import type { ContentPage, ContentReadResult } from "@shared/content/types";
import { referenceURL } from "@shared/content/workspace-references";
import { referenceText } from "@shared/markdown/written-text";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useContentRead } from "../use-content-read";

interface PageHistoryProps {
  workspaceId: string;
  page: ContentPage;
}

/** What the page was, to read only. Give it a key that changes with the page's revision. */
export function PageHistory(props: PageHistoryProps) {
  const { t } = useTranslation();
  // Nothing is read while the section is closed. Closing it also forgets the chosen revision,
  // because `Revisions` is unmounted.
  const [open, setOpen] = useState(false);
  return (
    <Disclosure className="mt-4" title={t("workspaceContent.history")} onToggle={setOpen}>
      {open && <Revisions {...props} />}
    </Disclosure>
  );
}

function Failure() {
  const { t } = useTranslation();
  return <Notice variant="bad">{t("workspaceContent.errors.storage")}</Notice>;
}

function Revisions({ workspaceId, page }: PageHistoryProps) {
  const { t, i18n } = useTranslation();
  // The revision number as text, as the options need string values. "" means that none is chosen.
  const [chosen, setChosen] = useState("");
  const history = useContentRead(page.id, () => oruDesktop.content.history(workspaceId, page.id));
  if (!history) return null;
  if (!history.ok) return <Failure />;

  const label = t("workspaceContent.selectRevision");
  // The key gives each revision a `RevisionText` of its own. Its read is given the same `page.id`
  // for all revisions, so without the key the text of one could stay under the number of another.
  return (
    <div className="grid gap-3">
      <Select
        className="justify-self-start"
        aria-label={label}
        value={chosen}
        options={[
          { value: "", label },
          ...history.value.map(({ revision, at }) => ({
            value: String(revision),
            label: t("workspaceContent.revisionAt", { revision, date: localTime(at, i18n.language) }),
          })),
        ]}
        onChange={setChosen}
      />
      {chosen && (
        <RevisionText key={chosen} workspaceId={workspaceId} page={page} revision={Number(chosen)} />
      )}
    </div>
  );
}

/** With its mentions as links, so that they are some again where the text is pasted. */
function withLinks(body: string, document: PageDocument): string {
  const items = flattenBlocks(document).flatMap(blockInline);
  const mentions = items.flatMap((item) => (item.type === "reference" ? item.props : []));
  return mentions.reduce((text, mention) => {
    // Backslashes and square brackets in a label are escaped, or they could end the link text
    // early: `Trip [old]` becomes `[Trip \[old\]](…)`.
    const link = `[${mention.label.replace(/[\\[\]]/g, "\\$&")}](${referenceURL(mention)})`;
    // The replacement is a function because `replaceAll` would read `$&` or `$$` in a plain string
    // as a pattern, and a label may contain a dollar sign.
    return text.replaceAll(referenceText(mention), () => link);
  }, body);
}

/** The writing in a stored revision; undefined when it can't be read. */
function writingIn({ format, body }: ContentReadResult): string | undefined {
  // Other formats hold the text directly. A null body becomes undefined and counts as unreadable,
  // but an empty one stays "".
  if (format !== "page-json") return body ?? undefined;
  const file = parseJson(body ?? "");
  if (!isObject(file) || !isString(file.body)) return undefined;
  // Without a valid document there are no mentions to look up, so the body is shown as it was
  // stored.
  return validPageDocument(file.document) ? withLinks(file.body, file.document) : file.body;
}

function RevisionText({ workspaceId, page, revision }: PageHistoryProps & { revision: number }) {
  const reply = useContentRead(page.id, () => oruDesktop.content.read(workspaceId, page.id, revision));
  if (!reply) return null;
  const text = reply.ok ? writingIn(reply.value) : undefined;
  // Compared with undefined, not tested for truth, so that a revision with an empty text is shown
  // as empty and not as a failure.
  return text === undefined ? <Failure /> : <StoredText>{text}</StoredText>;
}
