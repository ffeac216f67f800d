// @vitest-environment happy-dom

import { useFileIntake } from "@renderer/intake/file-intake";
import { launchIntake } from "@renderer/intake/launch-intake";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { ContentSnapshot } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { contentPage, contentSnapshot } from "@test/support/content";
import { hostedBinding } from "@test/support/fake-connections";
import { recordReference } from "@test/support/records/records";
import { beforeEach, expect, test, vi } from "vitest";

const refusal = () => useFileIntake.getState().refusal;

const MIB = 1_048_576;
const TRIP = recordReference("trip", "kyoto");
/**
 * Title and revision are those that `readRecord` answers, not the page's own title "Trip", so a
 * match proves that the destination was built from the record as read.
 */
const shared = (reference: ZolReference) => ({ kind: "shared", reference, title: "Title", revision: "7" });

/**
 * Three cases: a page of its own, a page bound to a record, and a page that is in the trash as its
 * own root.
 */
const pages = [
  contentPage("home", { title: "Home" }),
  contentPage("trip", { title: "Trip", recordBinding: TRIP }),
  contentPage("old", { trashRootId: "old" }),
];
const local = contentSnapshot({ pages });
const agency = contentSnapshot({ pages, hosted: hostedBinding("store", { visibility: "agency" }) });
const personal = contentSnapshot({ pages, hosted: hostedBinding("store", { visibility: "personal" }) });

/**
 * The stubbed `content.get` looks in here at the time of the call, so a test can swap a snapshot
 * between two launches.
 */
let stores: Record<string, ContentSnapshot>;
const readRecord = vi.fn();

beforeEach(() => {
  stores = { ws: local, "personal-content": local };
  // Echoes the reference it was asked for, so the expected destination shows which record was
  // looked up. Setting it before each test also replaces the "offline" answer that a test leaves
  // behind.
  readRecord.mockImplementation(async (_id: string, reference: ZolReference) => ({
    ok: true,
    value: { record: { reference, title: "Title", revision: "7" } },
  }));
  vi.stubGlobal("oruDesktop", {
    content: { get: async (id: string) => ({ ok: true, value: stores[id] }) },
    zol: { record: readRecord },
  });
  // The stores belong to their modules and outlive a test, so the place and the request of the
  // test before have to go.
  useContentNavigation.getState().clear();
  useFileIntake.getState().close();
  useAppStore.setState({ activeWorkspace: { id: "ws" } as WorkspaceRecord });
});

const { open, display, record, section } = useContentNavigation.getState();
/**
 * Closes the former request first, so that what it returns comes from this launch. It is null when
 * the launch was refused.
 */
async function launch(workspaceId = "ws", pageId?: string) {
  useFileIntake.getState().close();
  await launchIntake(workspaceId, pageId);
  return useFileIntake.getState().request;
}

test("the documents are for the page or the record that the user is at", async () => {
  open("ws", "", "home");
  expect((await launch())?.destination).toEqual({ kind: "private", pageId: "home", title: "Home" });
  // The page that is passed in goes before the open one, and its record binding turns the page
  // into the record.
  expect((await launch("ws", "trip"))?.destination).toEqual(shared(TRIP));
  // Navigation is still at "home" here, but the page on display counts for more.
  display({ workspaceId: "ws", pageId: "trip", revision: 1 });
  expect((await launch())?.destination).toEqual(shared(TRIP));
  display(null);
  // The same page is a "private" destination in a local folder and a "page" in a workspace that an
  // agency hosts.
  stores.ws = agency;
  expect((await launch())?.destination).toEqual({ kind: "page", pageId: "home", title: "Home" });

  record("ws", "", TRIP);
  expect((await launch())?.destination).toEqual(shared(TRIP));
  // A page in the trash can't take documents, so the launch falls back to the record that the user
  // is at.
  expect((await launch("ws", "old"))?.destination).toEqual(shared(TRIP));
  record("ws", "", TRIP, "plan", { bookingId: "train" });
  // A booking within the trip is the closer place: the entity becomes "trip_item" and the
  // booking's id the record id.
  expect((await launch())?.destination).toEqual(shared({ ...TRIP, entity: "trip_item", recordId: "train" }));
  readRecord.mockResolvedValue({ ok: false, error: "offline" });
  expect((await launch())?.destination).toBeUndefined();
  // The user's place is in another workspace now, which says nothing about where documents for
  // "ws" belong.
  section("another", "", "files");
  expect((await launch())?.destination).toBeUndefined();
});

// A launch from the personal pages is a request for the active workspace "ws". The page is kept as
// destination when "ws" is hosted for an agency, and dropped when "ws" is a local folder. A
// personal store of another account is refused outright.
test("a personal page takes documents only where the workspace keeps its private ones there", async () => {
  open("personal-content", "", "home");
  expect(await launch("personal-content")).toMatchObject({ workspaceId: "ws", destination: undefined });
  stores = { ws: agency, "personal-content": personal };
  expect(await launch("personal-content")).toMatchObject({
    workspaceId: "ws",
    destination: { kind: "private", pageId: "home" },
  });
  const hosted = hostedBinding("store", { visibility: "personal", accountId: "other" });
  stores["personal-content"] = contentSnapshot({ pages, hosted });
  expect(await launch("personal-content")).toBeNull();
  expect(refusal()).toBe("intake.otherAccount");
});

test("documents for another workspace make that the active one, unless the user stays", async () => {
  // The spy answers without switching, so "ws" stays active and the second launch has to ask
  // again. False stands for the user who stays, which leaves no request.
  const activateWorkspace = vi.spyOn(useAppStore.getState(), "activateWorkspace");
  activateWorkspace.mockResolvedValueOnce(false);
  expect(await launch("another")).toBeNull();
  activateWorkspace.mockResolvedValueOnce(true);
  expect(await launch("another")).toMatchObject({ workspaceId: "another" });
  expect(activateWorkspace.mock.calls).toEqual([["another"], ["another"]]);
});

test("a drop into a folder without pages or records has its first page made, or tells why there is none", async () => {
  const unused = contentSnapshot({ initialized: false });
  // Answers a snapshot that has "home", as if the first page had just been made. The cast to
  // `object` lets a failure take its place later.
  const command = vi.fn(async () => ({ ok: true, value: local }) as object);
  const model = vi.fn(async () => ({ ok: false }));
  vi.stubGlobal("oruDesktop", {
    content: { get: async () => ({ ok: true, value: unused }), command },
    zol: { model },
  });
  section("ws", "", "files");
  const drop = () => launchIntake("ws", undefined, [new File(["a"], "a.txt")]);
  const request = () => useFileIntake.getState().request;

  await drop();
  expect(request()?.destination).toEqual({ kind: "private", pageId: "home", title: "Home" });
  useFileIntake.getState().close();
  command.mockResolvedValue({ ok: false, error: "database-lost" });
  await drop();
  expect(refusal()).toBe("workspaceContent.errors.databaseLost");
  expect(request()).toBeNull();

  // Clears the calls but keeps the failing answer. The last assertion thus covers both drops that
  // follow: neither the personal pages nor a workspace with records may have a first page made.
  command.mockClear();
  section("personal-content", "", "files");
  await launchIntake("personal-content", undefined, [new File(["a"], "a.txt")]);
  expect(refusal()).toBe("intake.noPages");
  section("ws", "", "files");
  // With records at hand the import opens without a destination, and the user chooses one.
  model.mockResolvedValue({ ok: true });
  await drop();
  expect(request()).toMatchObject({ destination: undefined });
  expect(command).not.toHaveBeenCalled();
});

test("a button that is pressed twice opens one import", async () => {
  const opened = vi.fn();
  const unsubscribe = useFileIntake.subscribe(opened);
  // The second launch starts before the first has finished. The subscriber counts changes of the
  // intake store, so a second opening would show as a second call.
  await Promise.all([launchIntake("ws"), launchIntake("ws")]);
  unsubscribe();
  expect(opened).toHaveBeenCalledTimes(1);
});

/**
 * An own property hides the `size` getter of `File`. The content stays one byte, so the limits can
 * be tested without 100 MiB in memory.
 */
const ofSize = (size: number) => Object.defineProperty(new File(["a"], "a.txt"), "size", { value: size });

// Both sides of each limit. In "a byte more", five files of 20 MiB - 1 and one of 6 bytes add up
// to 100 MiB + 1, while no file passes 20 MiB by itself, so it is the total that refuses them.
test.each([
  { name: "20 files", sizes: Array(20).fill(1), passes: true },
  { name: "21 files", sizes: Array(21).fill(1), passes: false },
  { name: "100 MiB", sizes: Array(5).fill(20 * MIB), passes: true },
  { name: "a byte more", sizes: [...Array(5).fill(20 * MIB - 1), 6], passes: false },
  { name: "a file of a byte more than 20 MiB", sizes: [20 * MIB + 1], passes: false },
])("$name: $passes", async ({ sizes, passes }) => {
  await launchIntake("ws", undefined, sizes.map(ofSize));
  expect(refusal()).toBe(passes ? null : "intake.limits");
  // "YQ==" is the one byte "a" in base64. After a refusal no file reaches the request.
  expect(useFileIntake.getState().request?.files?.[0]).toEqual(
    passes ? { name: "a.txt", contentBase64: "YQ==" } : undefined,
  );
});
