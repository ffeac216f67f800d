import { Button } from "@renderer/kit/button";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

/** The way out when the stored conversation can't be read. Nothing when only saving failed, as on a full disk. */
export function DamagedFile({ onSetAside }: { onSetAside(): void }) {
  const { t } = useTranslation();
  const [path, setPath] = useState<string | null>(null);
  useEffect(() => {
    // Without an answer, the failure itself is told already.
    oruDesktop.copilot.damagedFile().then(setPath, () => {});
  }, []);

  if (path === null) return null;
  return (
    <div className="mx-3 mb-3 grid justify-items-start gap-2">
      <p className="small wrap-anywhere">{t("sefa.damagedFile", { path })}</p>
      <Button size="short" onClick={() => onSetAside()}>
        {t("sefa.setAside")}
      </Button>
    </div>
  );
}
