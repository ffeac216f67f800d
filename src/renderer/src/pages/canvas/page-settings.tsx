/*
 * Shows the settings panel of a page: layout, tags, prompt and template flags, history, and the
 * choice of blocks below the text. The controls read the draft and pass each change to
 * writing.change with only the field concerned, so nothing is stored from here directly. Only the
 * history works on the saved page. The list of views stays folded until asked for, and offers just
 * those blocks that the snapshot has data for.
 */
import { tagsIn } from "@renderer/content/working-page";
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Head } from "@renderer/kit/head";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import type { BuiltInBlock } from "@shared/content/content-model";
import { pageLayout } from "@shared/content/page-layout";
import { travelRole } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type Ref, useState } from "react";
import { useTranslation } from "react-i18next";
import { PageHistory } from "../files/page-history";
import { BLOCK_TEXTS } from "./block-texts";
import type { PageWriting } from "./use-page-writing";

/**
 * The order of the checkboxes, not of the blocks on the page. "brief" is left out, as PageBlocks
 * never draws it.
 */
const OFFERED_BLOCKS: BuiltInBlock[] = ["page-files", "documents", "bookings", "status"];

interface PageSettingsProps {
  ref?: Ref<HTMLElement>;
  snapshot: ContentSnapshot;
  savedPage: ContentPage;
  writing: PageWriting;
  disabled: boolean;
  /**
   * Without it the button for adding a travel page is not shown; nor is it for a page that has no
   * travel role.
   */
  openTemplates?: (() => void) | undefined;
  onClose(): void;
}

/** What a page is used for, and what it shows below the writing. */
export function PageSettings({
  ref,
  snapshot,
  savedPage,
  writing,
  disabled,
  openTemplates,
  onClose,
}: PageSettingsProps) {
  const { t } = useTranslation();
  const [viewsOpen, setViewsOpen] = useState(false);
  // The page with the user's changes applied, so a control shows its new value before anything is
  // saved.
  const { page, change } = writing;

  // The history is keyed by the saved revision: after each save it is mounted anew and drops what
  // it held for the revision before. The disabled flag covers the fields, the view choices and the
  // template button, while closing the panel and unfolding the views stay possible.
  return (
    <section
      ref={ref}
      // Else the keyboard could not go on here while the page's records above it are still being read.
      className="visible mb-8 rounded-card border border-border p-4"
      aria-label={t("workspacePages.settings")}
    >
      <Head title={t("workspacePages.settings")}>
        <Button variant="bare" size="short" onClick={onClose}>
          {t("common.close")}
        </Button>
      </Head>
      {page.source?.kind === "template" && (
        <p className="small quiet mb-3 wrap-anywhere">
          {t("recordNotebook.templateSource", { source: page.source.id })}
        </p>
      )}
      <Fields disabled={disabled}>
        <SelectField
          label={t("workspacePages.pageLayout")}
          hint={t("workspacePages.layoutHint")}
          value={pageLayout(page)}
          options={[
            { value: "collection", label: t("workspacePages.collectionLayout") },
            { value: "document", label: t("workspacePages.documentLayout") },
          ]}
          onChange={(layout) => change({ layout })}
        />
        <TagField tags={page.tags} onChange={(tags) => change({ tags })} />
        <Checkbox
          checked={page.isPrompt}
          onChange={(isPrompt) => change({ isPrompt })}
          label={<Described title={t("contentLibrary.isPrompt")} hint={t("workspacePages.promptHelp")} />}
        />
        <Checkbox
          checked={page.isTemplate}
          onChange={(isTemplate) => change({ isTemplate })}
          label={<Described title={t("contentLibrary.isTemplate")} hint={t("workspacePages.templateHelp")} />}
        />
      </Fields>
      <PageHistory key={savedPage.revision} workspaceId={snapshot.workspaceId} page={savedPage} />
      <Toolbar className="mt-4">
        <Button size="short" aria-expanded={viewsOpen} onClick={() => setViewsOpen(!viewsOpen)}>
          {t("workspacePages.addView")}
        </Button>
        {openTemplates && travelRole(page) && (
          <Button size="short" disabled={disabled} onClick={openTemplates}>
            {t("travelPages.addTravelPage")}
          </Button>
        )}
      </Toolbar>
      {viewsOpen && <ViewChoices snapshot={snapshot} writing={writing} disabled={disabled} />}
      <p className="small quiet mt-4">{t("workspacePages.localPage")}</p>
    </section>
  );
}

/** Keeps the text as it is typed: a comma at its end is no tag yet. */
function TagField({ tags, onChange }: { tags: string[]; onChange(tags: string[]): void }) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState("");
  // The typed text is shown as long as it stands for the same tags. With tags ["a"], a typed "a,"
  // still reads as "a" and keeps its comma. If the tags become ["a", "b"] by another way, the two
  // differ and "a, b" is shown instead. On first showing nothing has been typed, so existing tags
  // appear joined.
  const text = tagsIn(typed).join() === tags.join() ? typed : tags.join(", ");
  // Both are needed: the raw text for the field and the parsed tags for the draft. Storing only
  // the tags would swallow a comma as soon as it is typed.
  function change(next: string) {
    setTyped(next);
    onChange(tagsIn(next));
  }
  return (
    <Field label={t("contentLibrary.tags")} value={text} onChange={(event) => change(event.target.value)} />
  );
}

/**
 * The hint is part of the checkbox's label, set on a line of its own below the title.
 */
function Described({ title, hint }: { title: string; hint: string }) {
  return (
    <>
      {title}
      <span className="small quiet block">{hint}</span>
    </>
  );
}

function ViewChoices({
  snapshot,
  writing: { page, change },
  disabled,
}: Pick<PageSettingsProps, "snapshot" | "writing" | "disabled">) {
  const { t } = useTranslation();
  // Bookings need at least one booking and status needs a widget; the two file blocks are offered
  // in any case. A chosen block that is not offered now stays in the page's list, since choose
  // touches only the block it is given.
  const isOffered = (block: BuiltInBlock) =>
    block === "bookings" ? snapshot.bookings.length > 0 : block !== "status" || snapshot.widget !== null;
  const choose = (block: BuiltInBlock, chosen: boolean) => {
    // Taken out first in either case, so a block cannot be listed twice. A block that is chosen
    // goes to the end: with ["status", "documents"], unticking and ticking status gives
    // ["documents", "status"], and PageBlocks draws them in that order.
    const others = page.blocks.filter((other) => other !== block);
    change({ blocks: chosen ? [...others, block] : others });
  };
  return (
    <fieldset className="mt-3 grid gap-2" disabled={disabled}>
      <p className="small quiet">{t("workspacePages.viewsDescription")}</p>
      {OFFERED_BLOCKS.filter(isOffered).map((block) => (
        <Checkbox
          key={block}
          checked={page.blocks.includes(block)}
          onChange={(chosen) => choose(block, chosen)}
          label={t(BLOCK_TEXTS[block])}
        />
      ))}
    </fieldset>
  );
}
