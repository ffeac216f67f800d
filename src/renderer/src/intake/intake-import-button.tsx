import { Button } from "@renderer/kit/button";
import { Upload } from "lucide-react";
import { useTranslation } from "react-i18next";
import { launchIntake } from "./launch-intake";

interface IntakeImportButtonProps {
  workspaceId: string;
  /** The page that the documents are for. */
  pageId?: string;
}

/** Has the user pick files, and opens their import. */
export function IntakeImportButton({ workspaceId, pageId }: IntakeImportButtonProps) {
  const { t } = useTranslation();
  return (
    <Button variant="primary" icon={Upload} onClick={() => launchIntake(workspaceId, pageId)}>
      {t("intake.import")}
    </Button>
  );
}
