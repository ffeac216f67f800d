import { Button } from "@renderer/kit/button";
import { onFirstClick } from "@renderer/kit/first-click";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Row } from "@renderer/kit/row";
import type { ContentPage } from "@shared/content/types";
import { ArrowRight, Plus } from "lucide-react";
import type { MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import { pageIcon } from "../board/workspace-page-icon";

interface SubpagesProps {
  page: ContentPage;
  subpages: ContentPage[];
  canWrite: boolean;
  disabled: boolean;
  selectPage(id: string): void;
  create(parentId: string): unknown;
  showMenu(event: MouseEvent, page: ContentPage): void;
}

export function Subpages({
  page,
  subpages,
  canWrite,
  disabled,
  selectPage,
  create,
  showMenu,
}: SubpagesProps) {
  const { t } = useTranslation();
  return (
    <section className="my-8" aria-label={t("workspacePages.subpages")}>
      <Head title={t("workspacePages.subpages")} count={subpages.length}>
        {canWrite && (
          <IconButton
            icon={Plus}
            size="short"
            label={t("workspacePages.addChildOf", { title: page.title })}
            disabled={disabled}
            onClick={onFirstClick(() => create(page.id))}
          />
        )}
      </Head>
      <div className="-mx-2">
        {subpages.map((subpage) => (
          <Row
            key={subpage.id}
            icon={pageIcon({ page: subpage })}
            label={subpage.title}
            onClick={() => selectPage(subpage.id)}
            onContextMenu={(event) => showMenu(event, subpage)}
          >
            <ArrowRight className="icon on-hover" />
          </Row>
        ))}
      </div>
      {canWrite && subpages.length === 0 && (
        <Button icon={Plus} disabled={disabled} onClick={onFirstClick(() => create(page.id))}>
          {t("workspacePages.subpage")}
        </Button>
      )}
    </section>
  );
}
