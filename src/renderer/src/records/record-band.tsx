import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import type { ZolModel } from "@shared/records/zol-model";
import { PanelsTopLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { ErrorTold, zolErrorText } from "./zol-error-message";

interface RecordBandProps {
  workspaceId: string;
  model: ZolModel;
  label: string;
  /** Where the widgets take their values from. */
  source: string;
  /** Leads to where the widgets are arranged. */
  templateTitle: string;
  /** The code of the failure of what the widgets share. */
  error: string | null;
  loading: boolean;
  refresh(): void;
  children: ReactNode;
}

/** The live widgets of a record, above what is written about it. */
export function RecordBand(props: RecordBandProps) {
  const { t } = useTranslation();
  const { workspaceId, model, label, source, templateTitle, error, loading, refresh, children } = props;
  return (
    <section
      className="mb-10 grid grid-cols-[minmax(0,1fr)] gap-4"
      aria-label={label}
      data-navigation-ready={!loading}
    >
      <div className="lineup wraps">
        <p className="fill small quiet">{source}</p>
        {model.blueprintManagement && (
          <Button
            variant="bare"
            size="short"
            icon={PanelsTopLeft}
            onClick={() => void openWorkspaceSection(workspaceId, model.label ?? "", "settings")}
          >
            {templateTitle}
          </Button>
        )}
      </div>
      {error && (
        <Notice
          variant="warn"
          action={
            <Button size="short" onClick={refresh}>
              {t("zol.refresh")}
            </Button>
          }
        >
          {t(zolErrorText(error))}
        </Notice>
      )}
      <ErrorTold error={error}>{children}</ErrorTold>
    </section>
  );
}
