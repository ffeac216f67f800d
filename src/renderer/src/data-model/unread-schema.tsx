import { Button } from "@renderer/kit/button";
import { Waiting } from "@renderer/kit/waiting";
import type { LiveRead } from "@renderer/util/use-live-read";
import type { SchemaState } from "@shared/records/schema-proposals";
import { useTranslation } from "react-i18next";
import { SchemaError } from "./schema-error";

/** Stands where the model or the proposal will be: it is being read, or could not be. */
export function UnreadSchema({ error, loading, refresh }: LiveRead<SchemaState>) {
  const { t } = useTranslation();
  if (!error || loading) return <Waiting>{t("schema.loading")}</Waiting>;
  return (
    <div className="grid justify-items-start gap-3">
      <SchemaError code={error} />
      <Button onClick={() => refresh()}>{t("schema.refresh")}</Button>
    </div>
  );
}
