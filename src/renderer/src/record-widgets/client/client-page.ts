import type { WidgetProps } from "@renderer/kit/widgets";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TravelExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** What all widgets of a client's page share; only the page reads the client. */
export interface ClientPage {
  snapshot: ContentSnapshot;
  page: ContentPage;
  reference: ZolReference;
  model: ZolModel;
  experience: TravelExperience;
  /** Null until it is read, and after it couldn't be. */
  record: ZolRecord | null;
  failed: boolean;
  openTab(tab: "overview" | "people"): void;
  selectPage(id: string): void;
  /** Leads to the page's own writing. */
  editNotes(): void;
}

export interface ClientWidgetProps {
  client: ClientPage;
  span: WidgetProps["span"];
}
