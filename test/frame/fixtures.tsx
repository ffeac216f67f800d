import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import type { KnownBlueprintVersion } from "@shared/hosted/blueprint-version";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { i18n } from "@shared/i18n/translate";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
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
    zol: { authorityId: "z", workspaceId: "harbour" },
    ...fields,
  };
}

export const VERSION: KnownBlueprintVersion = {
  state: "current",
  companyVersion: 3,
  custom: false,
  source: { label: "Travel 2.4", model: { key: "travel", version: "2", digest: "d" } },
  latestAvailable: null,
};

function modelOf(...entities: ZolEntity[]): ZolModel {
  return { entities, queries: entities.map(({ key }) => ({ id: `${key}:all`, entity: key })) };
}

const entity = (key: string, plural: string): ZolEntity => ({ key, label: key, plural, fields: {} });

export function travelModel(): ZolModel {
  const model = modelOf(
    {
      ...entity("client", "Clients"),
      relations: [{ kind: "has-many", entity: "trip", as: "trips", field: "client_id" }],
    },
    { ...entity("trip", "Journeys"), fields: { client_id: { type: "ref", entity: "client" } } },
    entity("place", "Places"),
    entity("supplier", "Suppliers"),
  );
  model.queries.push({ id: "client:related:trips", entity: "trip", contextEntity: "client" });
  const navigation = ["client", "trip", "place", "gone", "place", "supplier"];
  return {
    ...model,
    blueprintVersion: VERSION,
    presentation: { status: "ready", experience: { kind: "travel", navigation } },
  };
}

export function familyModel(): ZolModel {
  return {
    ...modelOf(entity("household", "Households"), entity("personal_trip", "Trips")),
    workspaceKind: "shared_workspace",
  };
}
