/*
 * Shows the live records of a page: the properties of the record it is bound to and the saved
 * views placed on it. The page holds only a list of view ids with their layouts, while the views
 * themselves come from the workspace snapshot. Adding, removing or changing the layout of a placed
 * view sends the whole new list as one command. A new view therefore takes two commands in order,
 * first storing it and then placing it.
 */
import { Button } from "@renderer/kit/button";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import type { ContentCommand } from "@shared/content/content-command";
import type { SavedZolView, ZolViewInstance } from "@shared/content/saved-views";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { EmbeddedView } from "./embedded-view";
import { useZolModel } from "./use-zol-read";
import { ZolRecordDetails } from "./zol-record-details";
import { ZolViewEditor } from "./zol-view-editor";

interface ZolPageSectionsProps {
  snapshot: ContentSnapshot;
  /** As it is stored. */
  page: ContentPage;
  /** True when the store took the change. */
  command(command: ContentCommand): Promise<boolean>;
  /** The page's settings are open. */
  showControls?: boolean;
  hideProperties?: boolean;
}

/** The live records on a page: those of the record that it belongs to, and its saved views. */
export function ZolPageSections({
  snapshot: { workspaceId, savedViews },
  page,
  command,
  showControls = false,
  hideProperties = false,
}: ZolPageSectionsProps) {
  const { t } = useTranslation();
  const read = useZolModel(workspaceId);
  // Null means that no editor is open, and an entry without a view means a new one. The model is
  // held as well, to stand in when the current one can't be read.
  const [editing, setEditing] = useState<{ view?: SavedZolView; model: ZolModel } | null>(null);
  const { recordBinding, queryViews = [] } = page;
  const views = currentViews(savedViews);
  // An open editor keeps what was typed, even when the model can't be read for a while.
  const model = read.value ?? editing?.model;
  const hasControls = showControls && model !== undefined;
  const hasProperties = recordBinding && !hideProperties;
  // Stands below the hooks, which have to run on every render. Nothing is drawn for a page without
  // properties, placed views or controls.
  if (!hasProperties && queryViews.length === 0 && !hasControls) return null;

  // Replaces the page's entire list, so callers pass on the instances that they don't mean to
  // change. The page's revision tells the store which state the list was made from.
  const place = (instances: ZolViewInstance[]) =>
    command({ type: "set-page-views", id: page.id, expectedRevision: page.revision, views: instances });

  /** The page doesn't hear at once what others save. A new view is there, too, when only its place on the page was refused. */
  async function readStored(id: string): Promise<SavedZolView | undefined> {
    // A fresh read goes first; if it fails or doesn't have the view, the one from the present
    // snapshot is used.
    const reply = await oruDesktop.content.get(workspaceId);
    return (reply.ok && currentViews(reply.value.savedViews).get(id)) || views.get(id);
  }

  // The view comes with the revision it is to have, so the store is told to expect the one before:
  // revision 4 replaces 3, and a first revision of 1 expects 0.
  async function save(view: SavedZolView): Promise<boolean> {
    const isStored = await command({ type: "save-view", expectedRevision: view.revision - 1, view });
    // An existing view was opened from its place on the page, so it needs no placing. For a new
    // one the result is that of placing: false can also mean that the view was stored but isn't on
    // the page.
    if (!isStored || editing?.view) return isStored;
    return place([...queryViews, { id: view.id }]);
  }

  return (
    <div className="grid grid-cols-1 gap-8">
      {hasProperties && <ZolRecordDetails workspaceId={workspaceId} reference={recordBinding} compact />}
      {hasControls && (
        <Toolbar>
          <Button onClick={() => setEditing({ model })}>{t("zol.addView")}</Button>
          {views.size > 0 && (
            <ViewReuse
              views={[...views.values()].filter(({ id }) => !queryViews.some((placed) => placed.id === id))}
              onEmbed={(id) => place([...queryViews, { id }])}
            />
          )}
        </Toolbar>
      )}
      {queryViews.map((instance) => {
        // An instance whose view isn't in the snapshot draws nothing but stays in queryViews, so
        // changes to the other views carry it along.
        const view = views.get(instance.id);
        return (
          view && (
            <EmbeddedView
              key={view.id}
              workspaceId={workspaceId}
              read={read}
              view={view}
              instance={instance}
              pageRecord={recordBinding}
              showControls={showControls}
              onConfigure={model && (() => setEditing({ view, model }))}
              onLayout={(layout) =>
                place(queryViews.map((other) => (other.id === view.id ? { ...other, layout } : other)))
              }
              onRemove={() => place(queryViews.filter(({ id }) => id !== view.id))}
            />
          )
        );
      })}
      {editing && model && (
        <ZolViewEditor
          key={editing.view?.id ?? "new"}
          model={model}
          workspaceId={workspaceId}
          page={page}
          initial={editing.view}
          readStored={readStored}
          close={() => setEditing(null)}
          save={save}
        />
      )}
    </div>
  );
}

/** The store keeps every revision of a view. The last one counts. */
function currentViews(savedViews: SavedZolView[]): ReadonlyMap<string, SavedZolView> {
  // A later entry replaces an earlier one with the same id, which relies on the list being in
  // order of revision. Revisions 1, 2 and 3 of one view leave 3, in the position where 1 stood.
  return new Map(savedViews.map((view) => [view.id, view]));
}

interface ViewReuseProps {
  views: SavedZolView[];
  onEmbed(id: string): void;
}

function ViewReuse({ views, onEmbed }: ViewReuseProps) {
  const { t } = useTranslation();
  const [pickedId, setPickedId] = useState("");
  // Looked up anew on each render, because an embedded view leaves the list. The select then falls
  // back to its empty choice and the button is disabled, although pickedId still holds the old id.
  const picked = views.find(({ id }) => id === pickedId);
  return (
    <>
      <Select
        short
        aria-label={t("zol.savedView")}
        value={picked?.id ?? ""}
        options={[
          { value: "", label: t("zol.savedView") },
          ...views.map(({ id, title }) => ({ value: id, label: title })),
        ]}
        onChange={setPickedId}
      />
      <Button disabled={!picked} onClick={() => picked && onEmbed(picked.id)}>
        {t("zol.embedView")}
      </Button>
    </>
  );
}
