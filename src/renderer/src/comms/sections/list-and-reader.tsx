import { Field } from "@renderer/kit/field";
import { ListDetail } from "@renderer/kit/list-detail";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { Search } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { ClassificationLines, Lanes } from "./attention";
import { CreationForm, DirectoryTools } from "./directory";
import type { Panel } from "./panel";
import { Reader } from "./reader";
import { ResultList } from "./result-list";
import { useReaderFocus } from "./use-reader-focus";

const MAX_QUERY = 200;

/** What needs attention, people and topics: a list that can be searched, and the item that was chosen from it. */
export function ListAndReader({ panel, wide }: { panel: Panel; wide: boolean }) {
  const { t } = useTranslation();
  const { section, query, selected, feed, form } = useStore(panel.store);
  const panes = useRef<HTMLDivElement>(null);
  const search = useRef<HTMLInputElement>(null);
  useReaderFocus(panes, selected && (feed ?? selected));
  // What was decided on leaves the list.
  useKeptFocus(panes, () => panes.current?.querySelector<HTMLElement>(".list li button") ?? search.current);

  return (
    <>
      <div className="grid gap-3 border-b border-border py-3">
        <Toolbar>
          {section === "attention" ? <Lanes panel={panel} /> : <DirectoryTools panel={panel} />}
          <Field
            className="end"
            ref={search}
            icon={Search}
            aria-label={t("commsView.search")}
            placeholder={t("commsView.search")}
            maxLength={MAX_QUERY}
            value={query}
            onChange={(event) => panel.search(event.target.value)}
          />
        </Toolbar>
        {section === "attention" && <ClassificationLines panel={panel} />}
        {form && <CreationForm key={form} panel={panel} form={form} />}
      </div>
      <div ref={panes} className="contents">
        <ListDetail
          label={t("commsView.list")}
          listWidth="max(15rem, 32%)"
          single={!wide || section === "people"}
          list={<ResultList panel={panel} />}
        >
          {selected && <Reader panel={panel} selected={selected} />}
        </ListDetail>
      </div>
    </>
  );
}
