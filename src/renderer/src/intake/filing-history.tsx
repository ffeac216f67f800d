import { Head } from "@renderer/kit/head";
import { localTime } from "@renderer/util/local-time";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";

/** One time that a document was filed, as the record service notes it. */
const filing = z.object({
  actor: z.string(),
  /** In a form of the service's own. */
  at: z.union([z.string(), z.number()]),
  event: z.string(),
  name: z.string(),
  category: z.string(),
  digest: z.string(),
});

/** Who filed a document, when and as what, the way the service tells it. */
export function FilingHistory({ audit }: { audit: unknown[] }) {
  const { t, i18n } = useTranslation();
  return (
    <section>
      <Head title={t("intake.audit")} />
      <ol className="grid list-inside list-decimal gap-3">
        {audit.flatMap((entry, index) => {
          const { data } = filing.safeParse(entry);
          if (!data) return [];
          const { actor, at, event, name, category, digest } = data;
          return (
            <li key={`${at} ${index}`}>
              {actor} · {localTime(at, i18n.language)}
              <p className="soft">
                {t(event === "linked" ? "intake.linked" : "intake.filed")} · {name} · {category}
              </p>
              <code className="small quiet wrap-anywhere">{digest}</code>
            </li>
          );
        })}
      </ol>
    </section>
  );
}
