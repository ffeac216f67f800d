import { Fact, Facts } from "@renderer/kit/facts";
import { ReadError } from "@renderer/records/read-error";
import { useZolRead } from "@renderer/records/use-zol-read";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";

interface ClientBriefWidgetProps {
  workspaceId: string;
  model: ZolModel;
  reference: ZolReference;
}

/** What the agency has written down for everybody who works with the client. */
export function ClientBriefWidget({ workspaceId, model, reference }: ClientBriefWidgetProps) {
  const { t } = useTranslation();
  const key = `client-page-brief:${zolIdentity(reference)}:${model.modelDigest}`;
  const read = useZolRead(workspaceId, key, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "brief", reference }),
  );
  const { value } = read;
  const sections = value?.kind === "brief" ? value.data.sections.filter(({ text }) => text.trim()) : [];
  if (sections.length === 0) return <ReadError {...read} />;
  return (
    <>
      <ReadError {...read} />
      <p className="small quiet mt-4 mb-2">{t("clientPage.agencyBrief")}</p>
      <Facts variant="stacked">
        {sections.map(({ label, text }, index) => (
          <Fact key={index} label={label}>
            <span className="two-lines">{text}</span>
          </Fact>
        ))}
      </Facts>
    </>
  );
}
