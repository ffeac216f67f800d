import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { CircleCheck, type LucideIcon, Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { sourceIcon } from "../channel-icons";
import { moment } from "../times";
import { CloudContacts } from "./cloud-contacts";
import { isPanelBusy, type Panel } from "./panel";
import type { ListItem } from "./section-replies";
import { isSameItem, type Section, searchItems, sectionItems, UNREAD } from "./sections";

export function ResultList({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const state = useStore(panel.store);
  const { section, reviewing, selected, query, contacts } = state;
  const found = searchItems(sectionItems(state, state.data), query);
  const busy = isPanelBusy(state);
  // Contacts that match stand below.
  const nothing = query
    ? contacts.length === 0 && t("workspaceSearch.empty", { query })
    : t("commsHome.empty");
  const isDirectory = section !== "attention" && !reviewing;

  return (
    <div className="scroll grid max-h-[70vh] content-start gap-2">
      {busy && (
        // Above rows it would push them under the pointer that is about to press one.
        <div className={found.length + contacts.length > 0 ? "sr-only" : undefined}>
          <Waiting>{t("commsView.loading")}</Waiting>
        </div>
      )}
      {isDirectory && (
        <p className="small quiet px-2">
          {t(section === "people" ? "commsHome.peopleHelp" : "commsHome.topicsHelp")}
        </p>
      )}
      {!busy && found.length === 0 && state.data !== UNREAD && nothing && (
        <p className="quiet px-2">{nothing}</p>
      )}
      {found.length > 0 && (
        <Items>
          {found.map((item, index) => (
            <ResultItem
              key={item.id || index}
              item={item}
              icon={iconOf(section, item)}
              current={isSameItem(item, selected)}
              onOpen={() => panel.select(item)}
            />
          ))}
        </Items>
      )}
      {isDirectory && section === "people" && <CloudContacts panel={panel} />}
    </div>
  );
}

function iconOf(section: Section, item: ListItem): LucideIcon {
  if (section === "people") return Users;
  return section === "attention" ? CircleCheck : sourceIcon(item.channel);
}

interface ResultItemProps {
  item: ListItem;
  icon: LucideIcon;
  current: boolean;
  onOpen(): void;
}

function ResultItem({ item, ...rest }: ResultItemProps) {
  const { i18n } = useTranslation();
  const { proposed_action, name, title, display_name, chat_name, id } = item;
  const when = moment(item.source_at || item.latest_at || item.at, i18n.language);
  const source = [
    item.contact_value || item.topic_type || item.channel,
    [item.account, when].filter(Boolean).join(" "),
  ];
  const line = source.filter(Boolean).join(" · ");
  const text = item.text || item.description;
  return (
    <Item title={proposed_action || name || title || display_name || chat_name || id} {...rest}>
      {line && <span className="small quiet cut">{line}</span>}
      {text && <span className="soft cut">{text}</span>}
    </Item>
  );
}
