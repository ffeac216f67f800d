/*
 * Lets the user settle a difference between a saved page or file and its plain copy on disk.
 * Inspecting comes first: it reads the copy and keeps the result, and only then do the buttons for
 * a decision appear. Both decisions send a `reconcile` command with the digest from that same
 * reading, so they apply to what was shown. Taking over a page's file can need a second save that
 * drops the page's old blocks.
 */
import { savePageCommand } from "@renderer/content/working-page";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { StoredText } from "@renderer/kit/stored-text";
import { Toolbar } from "@renderer/kit/toolbar";
import { useCall } from "@renderer/util/use-call";
import type { ContentReadResult } from "@shared/content/types";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { contentReply } from "../content-reply";
import type { ContentProps } from "../snapshot-store";
import { confirmReplacing } from "./confirm-replacing";
import { hasNewTextOnly } from "./outside-text";

interface FileConflictProps extends Pick<ContentProps, "snapshot" | "busy" | "command"> {
  /** Of the page or file. */
  id: string;
  /**
   * Sent as `expectedRevision` with either decision.
   */
  revision: number;
  /** A file, whose changed copy can't become a revision. */
  asset: boolean;
}

/** The plain file no longer holds what was saved: the user looks at it, and then decides which one stays. */
export function FileConflict({ snapshot, busy, command, id, revision, asset }: FileConflictProps) {
  const { t } = useTranslation();
  const { workspaceId } = snapshot;
  // Body and digest are kept together, because the digest must belong to the text that the user
  // has seen.
  const [inspected, setInspected] = useState<ContentReadResult | null>(null);
  const { error, call } = useCall();

  async function inspect() {
    const reply = await call(() => contentReply(() => oruDesktop.content.read(workspaceId, id, undefined)));
    // After a failed read an earlier result stays on screen, and `error` brings up the notice
    // above it.
    if (reply?.ok) setInspected(reply.value);
  }

  /** Refused when the file has changed again since the user saw it. */
  const settle = (action: "use-file" | "restore-saved", { diskDigest }: ContentReadResult) =>
    command({ type: "reconcile", id, action, expectedRevision: revision, diskDigest });

  // Overwrites the changed copy, so it asks first and sends nothing unless the user agrees. The
  // name in the question is the page's title, or the item's name if no page has this ID.
  async function restore(file: ContentReadResult) {
    const saved = snapshot.pages.find((page) => page.id === id)?.title;
    const name = saved ?? snapshot.items.find((item) => item.id === id)?.name ?? "";
    if (await confirmReplacing(name, file.diskDigest)) await settle("restore-saved", file);
  }

  // Works in two steps. Say the saved page has the body "A" with blocks, and the file has the body
  // "B" with the same blocks: `use-file` takes the file over, then the page is saved again with
  // `document: null`, so the old blocks can't hide "B". If the blocks were changed too, or the
  // page had none, the first step is enough.
  async function accept(file: ContentReadResult) {
    const saved = snapshot.pages.find((page) => page.id === id);
    if (!(await settle("use-file", file)) || !saved || !hasNewTextOnly(saved, file.diskBody ?? "")) return;
    // The `snapshot` in this closure still dates from before the reconcile, so the accepted page
    // has to come from a new read. If that fails or the page is gone, the second save is left out.
    const store = await contentReply(() => oruDesktop.content.get(workspaceId));
    const accepted = store.ok && store.value.pages.find((page) => page.id === id);
    if (accepted) await command(savePageCommand({ ...accepted, document: null }));
  }

  // Restoring is offered after each successful inspection, but using the file needs a page and a
  // body that could be read.
  return (
    <section className="my-3 grid gap-3">
      <Notice
        variant="warn"
        action={
          <Button size="short" disabled={busy} onClick={inspect}>
            {t("workspaceContent.inspectChange")}
          </Button>
        }
      >
        {t("workspaceContent.externalChange")}
      </Notice>
      {error && <Notice variant="bad">{t("workspaceContent.errors.storage")}</Notice>}
      {inspected && (
        <>
          {inspected.diskBody !== null && <StoredText>{inspected.diskBody}</StoredText>}
          <Toolbar>
            {!asset && inspected.diskBody !== null && (
              <Button size="short" disabled={busy} onClick={() => accept(inspected)}>
                {t("workspaceContent.useFile")}
              </Button>
            )}
            <Button size="short" disabled={busy} onClick={() => restore(inspected)}>
              {t("workspaceContent.restoreSaved")}
            </Button>
          </Toolbar>
        </>
      )}
    </section>
  );
}
