import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import type { KnownBlueprintVersion } from "@shared/hosted/blueprint-version";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { i18n } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { entityOf, hasMany, recordModel, refField } from "@test/support/records/record-model";
import { cleanup, render } from "@testing-library/react";
import type { ReactNode } from "react";
import { I18nextProvider } from "react-i18next";
import { onTestFinished, vi } from "vitest";

/** Draws a screen on a fresh store, with just these members on the bridge. */
export function show(screen: ReactNode, state: Partial<AppState>, bridge: object) {
  vi.stubGlobal("oruDesktop", { system: { platform: "linux" }, ...bridge });
  useAppStore.setState({ ...useAppStore.getInitialState(), ...state }, true);
  useContentNavigation.getState().clear();
  onTestFinished(cleanup);
  render(<I18nextProvider i18n={i18n}>{screen}</I18nextProvider>);
}

export function workspace(id: string, fields: Partial<WorkspaceRecord> = {}): WorkspaceRecord {
  return {
    id,
    name: id,
    path: `/${id}`,
    createdAt: 0,
    lastActiveAt: 0,
    color: "",
    kind: "folder",
    ...fields,
  };
}

export function connection(fields: Partial<HostedConnection> = {}): HostedConnection {
  return {
    binding: {
      origin: "https://service.example",
      accountId: "a",
      workspaceId: "w",
      contentAuthorityId: "c",
      visibility: "agency",
    },
    workspaceName: "Harbour",
    availability: "connected",
    storageAvailable: true,
    checkedAt: 0,
    capabilities: [],
    zol: { authorityId: "z", workspaceId: "harbour" },
    ...fields,
  };
}

const SOURCE = { key: "travel", version: "2", digest: "d" };

export const VERSION: KnownBlueprintVersion = {
  state: "current",
  companyVersion: 3,
  custom: false,
  source: { id: "travel-2.4", label: "Travel 2.4", model: SOURCE, presentation: SOURCE },
  latestAvailable: null,
};

export function travelModel(): ZolModel {
  const navigation = ["client", "trip", "place", "gone", "place", "supplier"];
  return recordModel(
    [
      entityOf("client", { plural: "Clients", relations: [hasMany("trips", "trip", "client_id")] }),
      entityOf("trip", { plural: "Journeys", fields: { client_id: refField("client") } }),
      entityOf("place", { plural: "Places" }),
      entityOf("supplier", { plural: "Suppliers" }),
    ],
    {
      blueprintVersion: VERSION,
      presentation: { status: "ready", experience: { kind: "travel", navigation } },
    },
  );
}

export function familyModel(): ZolModel {
  return recordModel(
    [entityOf("household", { plural: "Households" }), entityOf("personal_trip", { plural: "Trips" })],
    { workspaceKind: "shared_workspace" },
  );
}
