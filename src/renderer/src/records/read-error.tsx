import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { useTranslation } from "react-i18next";
import { ZolErrorMessage } from "./zol-error-message";

interface ReadErrorProps {
  error: string;
  refresh(): void;
}

/** Stands in the place of a part that couldn't be read, and reads it again. */
export function ReadError({ error, refresh }: ReadErrorProps) {
  const { t } = useTranslation();
  return (
    <Toolbar>
      <ZolErrorMessage error={error} />
      <Button size="short" onClick={refresh}>
        {t("zol.refresh")}
      </Button>
    </Toolbar>
  );
}
