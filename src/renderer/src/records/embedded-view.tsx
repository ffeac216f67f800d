/*
 * Draws a saved view on a page: a title, optional controls and the rows that its query gives. The
 * layout is settled once at the top and goes to both the picker and the rows. Before any query is
 * made, the rows part checks that the model is there, that the view was made for it, and that a
 * page record is present where the view depends on one.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import type { LiveRead } from "@renderer/util/use-live-read";
import type { SavedZolView, ZolViewInstance } from "@shared/content/saved-views";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { useLayoutChoices } from "./layout-choices";
import { ZolErrorMessage } from "./zol-error-message";
import { ZolQueryView } from "./zol-query-view";

type Layout = SavedZolView["layout"];

interface EmbeddedViewProps {
  workspaceId: string;
  /** The record model. */
  read: LiveRead<ZolModel>;
  view: SavedZolView;
  instance: ZolViewInstance;
  pageRecord?: ZolReference | null;
  showControls: boolean;
  /** Absent while there is no model to choose from. */
  onConfigure?(): void;
  onLayout(layout: Layout): void;
  onRemove(): void;
}

/** A saved view in its place on a page. */
export function EmbeddedView({
  workspaceId,
  read,
  view,
  instance,
  pageRecord,
  showControls,
  onConfigure,
  onLayout,
  onRemove,
}: EmbeddedViewProps) {
  const { t } = useTranslation();
  const layouts = useLayoutChoices();
  // The instance's own layout wins over the saved one, so the same view can be a table in one
  // place and cards in another.
  const layout = instance.layout ?? view.layout;
  return (
    <section aria-label={view.title}>
      <Head title={view.title}>
        {showControls && (
          <Toolbar>
            <Button variant="bare" size="short" disabled={!onConfigure} onClick={onConfigure}>
              {t("zol.configure")}
            </Button>
            <Select
              short
              aria-label={t("zol.instanceLayout")}
              value={layout}
              options={layouts}
              onChange={onLayout}
            />
            <Button variant="bare" size="short" className="-mr-3" onClick={onRemove}>
              {t("zol.removeView")}
            </Button>
          </Toolbar>
        )}
      </Head>
      <ViewRows
        workspaceId={workspaceId}
        read={read}
        view={view}
        viewId={instance.id}
        pageRecord={pageRecord}
        layout={layout}
      />
    </section>
  );
}

type ViewRowsProps = Pick<EmbeddedViewProps, "workspaceId" | "read" | "view" | "pageRecord"> & {
  viewId: string;
  layout: Layout;
};

function ViewRows({
  workspaceId,
  read: { value: model, error },
  view,
  viewId,
  pageRecord,
  layout,
}: ViewRowsProps) {
  const { t } = useTranslation();
  const { queryId, modelDigest, filters, sort, columns } = view;
  // Waiting is shown only with neither model nor error. A model that is still held beside an error
  // goes on to be used.
  if (!model && !error) return <Waiting>{t("workspaceContent.loading")}</Waiting>;
  // After the line above, a missing model implies an error. A model that doesn't match may come
  // without one, and then "model-changed" is reported.
  if (!model || !isMadeFor(view, model)) return <ZolErrorMessage error={error ?? "model-changed"} />;
  if (view.context === "page" && !pageRecord) return <p className="quiet">{t("zol.needsRecord")}</p>;
  // With the context "page", the page's record takes the place of that word. Any other context is
  // passed as saved, and an empty one is left out of the query altogether.
  const context = view.context === "page" ? pageRecord : view.context;
  return (
    <ZolQueryView
      workspaceId={workspaceId}
      model={model}
      query={{ queryId, modelDigest, filters, sort, ...(context && { context }) }}
      columns={columns}
      layout={layout}
      viewId={viewId}
    />
  );
}

/**
 * The digest must match exactly: a view saved under an earlier digest is refused even in the same
 * workspace.
 */
function isMadeFor(view: SavedZolView, model: ZolModel): boolean {
  return (
    view.authorityId === model.authorityId &&
    view.workspaceId === model.workspaceId &&
    view.modelDigest === model.modelDigest
  );
}
