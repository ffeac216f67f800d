import { Collection } from "@renderer/collections/collection";
import { familySection, familySectionLabel } from "@renderer/content/family-sections";
import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Head } from "@renderer/kit/head";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import { CircleQuestionMark } from "lucide-react";
import { useTranslation } from "react-i18next";
import { familyAreaEntity } from "./family-office";
import type { FamilyOfficeProps } from "./family-office-home";
import { FamilyCashPanel } from "./groceries/family-cash-panel";
import { FamilyGroceryArea } from "./groceries/family-grocery-area";
import { PrivateComms } from "./private-comms";
import { FamilyCoveragePanel } from "./records/family-coverage-panel";
import { FamilyOwnedRecords } from "./records/family-owned-records";
import { FamilyPanel } from "./week/family-panel";

interface FamilyOfficeAreaProps extends FamilyOfficeProps {
  section: ContentSection;
}

/** One area of a household, and what the household itself writes there. */
export function FamilyOfficeArea(props: FamilyOfficeAreaProps) {
  const { workspaceId, model, section } = props;
  const { ownedKinds } = familySection(section) ?? {};
  return (
    <div className="parts gap-10">
      <AreaContent {...props} />
      {model.writer && ownedKinds && (
        <FamilyOwnedRecords
          key={section}
          workspaceId={workspaceId}
          kinds={ownedKinds}
          writable={model.writer.writable}
        />
      )}
    </div>
  );
}

function AreaContent(props: FamilyOfficeAreaProps) {
  const { workspaceId, name, model, section } = props;
  const view = { workspaceId, workspaceName: name, writer: model.writer !== undefined };
  switch (section) {
    case "family-week":
      return (
        <>
          <div>
            <FamilyPanel workspaceId={workspaceId} />
          </div>
          {model.writer && <FamilyCoveragePanel workspaceId={workspaceId} section={section} />}
        </>
      );
    case "family-groceries":
      return <FamilyGroceryArea {...view} />;
    case "family-money":
    case "family-properties":
    case "family-investments":
      return <FamilyCashPanel {...view} section={section} />;
    default:
      return <RecordsArea {...props} />;
  }
}

/** An area that lists the records of one kind, where the model has them. */
function RecordsArea({ section, ...view }: FamilyOfficeAreaProps) {
  const { t } = useTranslation();
  const { workspaceId, name, model } = view;
  const entity = familyAreaEntity(model, section);
  return (
    <>
      <Head
        of="page"
        className="mb-0"
        eyebrow={name}
        title={familySectionLabel(section, t)}
        line={t(entity ? "familyOffice.areaAvailableHelp" : "familyOffice.areaGapHelp")}
      />
      <PrivateComms section={section} />
      {model.writer && <FamilyCoveragePanel workspaceId={workspaceId} section={section} />}
      {entity && (
        <section>
          <Collection key={entity.key} {...view} entity={entity} />
        </section>
      )}
      {!entity && !model.writer && (
        <div role="status">
          <EmptyState
            icon={CircleQuestionMark}
            title={t("familyOffice.notAvailable")}
            action={
              <Button onClick={() => void openWorkspaceSection(workspaceId, name, "home")}>
                {t("familyOffice.backHome")}
              </Button>
            }
          >
            {t("familyOffice.missingExplanation")}
          </EmptyState>
        </div>
      )}
    </>
  );
}
