/*
 * Lists the pages that link to a reference and follows changes to the content while it is shown.
 * The list depends on the workspace as well as on the reference, so both make up the key of the
 * read. Opening an entry leads to its page where there is one, and otherwise to the reference
 * preview.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Item, Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { Waiting } from "@renderer/kit/waiting";
import { useLiveRead } from "@renderer/util/use-live-read";
import type { Backlink, BacklinkList } from "@shared/content/types";
import { type ContentReference, referenceIdentity } from "@shared/content/workspace-references";
import { Link2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useContentWorkspace } from "./content-workspace";
import { navigate, openReference, sourcePage } from "./follow-reference";
import { resolve } from "./resolve-reference";

/**
 * Used when the read fails and there is no list. Being incomplete, it brings up the notice about
 * partial results instead of the claim that nothing links here, and `hideEmpty` doesn't hide it.
 */
const UNREADABLE: BacklinkList = { items: [], incomplete: true };

function useBacklinks(reference: ContentReference): BacklinkList | undefined {
  const workspaceId = useContentWorkspace(reference);
  const identity = referenceIdentity(reference);
  const { value, error } = useLiveRead({
    key: JSON.stringify([workspaceId, identity]),
    read: () => oruDesktop.content.backlinks(identity, workspaceId),
    subscribe: (listener) => oruDesktop.content.onChanged(() => listener("content")),
    keepsValue: () => false,
  });
  // A list wins over an error, and undefined means that neither has arrived yet.
  return value ?? (error ? UNREADABLE : undefined);
}

/**
 * A rejected call becomes null, so it ends in the preview just like a refused reply or a target
 * without a page.
 */
async function openBacklink({ reference }: Backlink): Promise<void> {
  const reply = await resolve(reference).catch(() => null);
  // Once a page is found, the preview is no longer a fallback: if the user chooses to stay in the
  // editor, `navigate` simply does nothing.
  if (reply?.ok && sourcePage(reference, reply.value)) await navigate(reference, reply.value);
  else openReference(reference);
}

/** The saved pages that link to a target. `hideEmpty` shows nothing until there is something to tell. */
export function ReferenceBacklinks({
  reference,
  hideEmpty = false,
}: {
  reference: ContentReference;
  hideEmpty?: boolean;
}) {
  const { t } = useTranslation();
  const backlinks = useBacklinks(reference);
  // True only for a complete list without entries. It is false while loading, which is why the
  // next line tests for a missing list separately.
  const isEmpty = backlinks?.items.length === 0 && !backlinks.incomplete;
  if (hideEmpty && (!backlinks || isEmpty)) return null;

  return (
    <Disclosure title={t("contentReferences.linkedFrom")} count={backlinks?.items.length}>
      {!backlinks && <Waiting>{t("workspaceContent.loading")}</Waiting>}
      {isEmpty && <p className="quiet">{t("contentReferences.noBacklinks")}</p>}
      {backlinks?.incomplete && (
        <Notice variant="warn" slim>
          {t("contentReferences.partialBacklinks")}
        </Notice>
      )}
      <Items>
        {backlinks?.items.map((backlink) => (
          <Item
            key={JSON.stringify([backlink.reference, backlink.ordinal])}
            icon={Link2}
            title={backlink.title}
            beside={<span className="small quiet ml-auto flex-none">{backlink.workspaceName}</span>}
            onOpen={() => openBacklink(backlink)}
          >
            <span className="small quiet cut">{backlink.snippet}</span>
          </Item>
        ))}
      </Items>
    </Disclosure>
  );
}
