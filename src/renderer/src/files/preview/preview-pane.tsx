import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { SideHead } from "@renderer/kit/side-head";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { FileX, type LucideIcon, X } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { type PreviewError, previewErrorText } from "./preview-error";

interface PreviewPaneProps extends ComponentProps<"section"> {
  icon: LucideIcon;
  path: string;
  badge?: ReactNode;
  /** Before the button that closes. */
  controls?: ReactNode;
  closeLabel: string;
}

const close = () => void useAppStore.getState().setPreviewTarget(null);

/** The frame of every preview: the file's path, its buttons, and room for the file. */
export function PreviewPane({
  icon: Icon,
  path,
  badge,
  controls,
  closeLabel,
  children,
  ...section
}: PreviewPaneProps) {
  const nameStart = path.lastIndexOf("/") + 1;
  // The folders give way before the name does.
  const title = (
    <span className="flex">
      <span className="quiet cut shrink-1000 font-normal @max-xs:hidden">{path.slice(0, nameStart)}</span>
      <span className="cut">{path.slice(nameStart)}</span>
    </span>
  );
  return (
    <section className="@container flex min-h-0 flex-1 flex-col" {...section}>
      <SideHead lead={<Icon className="icon @max-xs:hidden" />} title={title}>
        {badge}
        <span className="end flex flex-none items-center gap-0.5 pl-1" data-beside-text>
          {controls}
          <IconButton icon={X} size="short" label={closeLabel} onClick={close} />
        </span>
      </SideHead>
      {children}
    </section>
  );
}

/** Stands in for a file that is still being read, or that couldn't be. */
export function NoContent({ error }: { error: PreviewError | null }) {
  const { t } = useTranslation();
  if (!error) return <Spinner className="quiet m-auto" label={t("common.loading")} />;
  return (
    <EmptyState className="my-auto" icon={FileX}>
      <span role="alert">{previewErrorText(error, t)}</span>
    </EmptyState>
  );
}
