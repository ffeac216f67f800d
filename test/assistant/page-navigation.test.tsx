// @vitest-environment happy-dom
// How the page goes where the host allows it, with the host's answers scripted.
import { useCopilotNavigation } from "@renderer/assistant/navigation/use-copilot-navigation";
import { useCopilotStore } from "@renderer/content/copilot-store";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import type {
  NavigationAssessment,
  NavigationCandidate,
  NavigationRequest,
  NavigationTarget,
  NavigationVerdict,
} from "@shared/assistant/copilot-navigation";
import { createEmitter } from "@shared/util/emitter";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

/**
 * This may come before the function because function declarations are hoisted.
 */
const settings = candidate({ kind: "view", view: "settings" });
const plan = candidate({ kind: "page", workspaceId: "w", pageId: "plan", revision: 3 });

/**
 * The candidates share one id and label, so the assertions tell places apart by their target.
 */
function candidate(target: NavigationTarget): NavigationCandidate {
  return { id: "any", label: "Any", aliases: [], target };
}

// The second argument replaces the app store's state instead of merging into it, so nothing that
// an earlier test set survives. Sharing starts switched on, which makes switching it off a real
// change in a later test.
beforeEach(() => {
  vi.useFakeTimers();
  useAppStore.setState(useAppStore.getInitialState(), true);
  useContentNavigation.getState().clear();
  useCopilotStore.setState({ sharing: true });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * Wrapped in act, so that the hook's effects have seen the new view before the test goes on.
 */
const show = (currentView: AppView) => act(async () => useAppStore.setState({ currentView }));

/** The host, which settles on the place that `host.verdict` names. */
function setUp() {
  const assessed = createEmitter<[NavigationAssessment]>();
  const host = {
    verdict: (_: NavigationRequest): NavigationVerdict | Promise<NavigationVerdict> => ({ kind: "chat" }),
    place: settings as NavigationCandidate | null,
    // The place is read when the permit is spent, so a test can change it, or set it to null for a
    // void permit, after the verdict was given.
    commit: (_token: string): NavigationCandidate | null => host.place,
    requests: [] as NavigationRequest[],
    cancelled: [] as string[],
    outcomes: [] as string[],
  };
  vi.stubGlobal("oruDesktop", {
    copilotNavigation: {
      status: async () => ({ typesafe: false, speech: "unconfigured" }),
      onAssessment: assessed.on,
      async resolve(request: NavigationRequest) {
        // Recorded before the verdict is awaited, so a verdict that never leads anywhere still
        // leaves its request here.
        host.requests.push(request);
        const assessment = { requestId: request.requestId, mode: "observe", status: "pending" };
        // The verdict is spread last and completes the decision. The assessment starts as
        // "pending", as if the service had yet to comment.
        return { requestId: request.requestId, assessment, ...(await host.verdict(request)) };
      },
      commit: async (token: string) => host.commit(token),
      finish: async (_token: string, outcome: string) => void host.outcomes.push(outcome),
      cancel: async (id: string) => void host.cancelled.push(id),
    },
  });
  const hook = renderHook(({ open }) => useCopilotNavigation(open), { initialProps: { open: true } });
  const navigate = async (text = "go") => {
    let outcome = "";
    await act(async () => {
      const asked = hook.result.current.navigate(text).then((kind) => {
        outcome = kind;
      });
      // The hook may be waiting for a page to appear, and under fake timers that wait would never
      // end by itself. Six seconds are played through before the promise is awaited, which also
      // fires the timers that tests set for one second.
      await vi.advanceTimersByTimeAsync(6_000);
      await asked;
    });
    return outcome;
  };
  // The verdict and the commit have to name the same place, so both are set together.
  const goTo = (place: NavigationCandidate) => {
    host.place = place;
    host.verdict = () => ({ kind: "ready", candidate: place, token: "t" });
  };
  return {
    host,
    hook,
    navigate,
    goTo,
    assess: (value: NavigationAssessment) => act(async () => assessed.emit(value)),
  };
}

const display = (pageId: string, revision: number) =>
  useContentNavigation.getState().display({ workspaceId: "w", pageId, revision });

/** As the board does once it draws the page. */
function displayPlan(revision: number) {
  // Calling display changes the store and so runs this listener again. The comparison of revisions
  // ends that: the second time they are equal. The returned function stops the listener.
  const undo = useContentNavigation.subscribe(({ target, displayed }) => {
    if (target?.pageId === "plan" && displayed?.revision !== revision) display("plan", revision);
  });
  return undo;
}

test("a page counts as opened once that revision is on screen, and each journey remembers where it began", async () => {
  const { host, navigate, goTo } = setUp();
  goTo(plan);
  // The plan was offered at revision 3, so showing revision 2 does not count as arriving, and the
  // attempt fails once the time is up.
  let undo = displayPlan(2);
  expect(await navigate()).toBe("failed");
  undo();
  // Gives the next journey a known start. It becomes the place to go back to in the third request.
  await show("settings");
  undo = displayPlan(3);
  expect(await navigate()).toBe("opened");
  undo();
  expect(host.outcomes).toEqual(["failed", "opened"]);

  goTo(settings);
  expect(await navigate()).toBe("opened");
  expect(useAppStore.getState().currentView).toBe("settings");
  await show("chat");
  host.verdict = () => ({ kind: "chat" });
  expect(await navigate()).toBe("chat");
  // The first two requests are skipped. The third is made on the plan, reached from the settings.
  // The fourth is made in the chat, which is no destination and so gives null as the current
  // place, while back is now the plan.
  const places = host.requests.map(({ back, current }) => [back, current]);
  expect(places.slice(2)).toEqual([
    [settings.target, plan.target],
    [plan.target, null],
  ]);
});

test("who asks for the workspace while in one of its pages comes to its home", async () => {
  const { navigate, goTo } = setUp();
  // The project view is already showing, so a change of view alone would do nothing here. The
  // section has to change from the page to the home.
  useContentNavigation.getState().open("w", "W", "plan");
  await show("project");
  goTo(candidate({ kind: "view", view: "project" }));
  expect(await navigate()).toBe("opened");
  expect(useContentNavigation.getState().target).toMatchObject({ workspaceId: "w", section: "home" });
});

test("“go back” returns to the trip that the user was on, and not to the workspace's home", async () => {
  const { host, navigate, goTo } = setUp();
  const trip = {
    authority: "zol",
    authorityId: "a",
    workspaceId: "r",
    entity: "trip",
    recordId: "t",
  } as const;
  useContentNavigation.getState().record("w", "W", trip, "money");
  await show("project");
  const onTrip = { section: "record", record: trip, recordTab: "money" };
  // The trip is left once for a page, which appears within the project view, and once for another
  // view. Only the page needs something to display it, so the settings bring an undo that does
  // nothing.
  for (const [place, undo] of [
    [plan, displayPlan(3)],
    [settings, () => {}],
  ] as const) {
    // A page of its own may be shown on it.
    display("notes", 1);
    goTo(place);
    expect(await navigate()).toBe("opened");
    undo();
    goTo(candidate({ kind: "view", view: "project" }));
    expect(await navigate("Go back")).toBe("opened");
    // The host only learns that the place was the project view. The record and its tab are
    // remembered on this side and restored when the journey back is made.
    expect(host.requests.at(-1)!.back).toEqual({ kind: "view", view: "project" });
    expect(useAppStore.getState().currentView).toBe("project");
    expect(useContentNavigation.getState().target).toMatchObject(onTrip);
  }

  // From another workspace, that of the trip is entered first.
  goTo(settings);
  // Leaves the trip once more, so that it is again the place to go back to.
  await navigate();
  const activateWorkspace = vi.fn(async () => true);
  // The workspace of the trip must be on the list, and the stub reports that entering it
  // succeeded.
  useAppStore.setState({ workspaces: [{ id: "w" }] as WorkspaceRecord[], activateWorkspace });
  useContentNavigation.getState().section("other", "Other", "home");
  goTo(candidate({ kind: "view", view: "project" }));
  expect(await navigate("Go back")).toBe("opened");
  expect(activateWorkspace).toHaveBeenCalledExactlyOnceWith("w", { leavingChat: true });
  expect(useContentNavigation.getState().target).toMatchObject({ workspaceId: "w", ...onTrip });
});

test("a choice stays while the shown page is saved, and is asked for again when its permit has run out", async () => {
  const { host, hook, navigate } = setUp();
  // An id of its own, so that the two choices get different tokens, such as "home-1" and "any-1".
  const home = { ...candidate({ kind: "view", view: "home" }), id: "home" };
  let asked = 0;
  host.verdict = () => {
    asked++;
    return {
      kind: "clarify",
      candidates: [home, settings].map((choice) => ({ candidate: choice, token: `${choice.id}-${asked}` })),
    };
  };
  // Only the token of the second round is honoured. Choosing "any-1" therefore gets null, the hook
  // asks again, finds the same candidate among the new choices and commits "any-2".
  host.commit = (token) => (token === "any-2" ? settings : null);
  display("plan", 1);
  expect(await navigate("open it")).toBe("clarify");
  // The same page at a higher revision, as after a save. Unlike a move to another place, it leaves
  // the choices standing.
  await act(async () => display("plan", 2));
  expect(hook.result.current.choices).toHaveLength(2);
  await act(async () => expect(await hook.result.current.choose("any-1")).toBe("opened"));
  expect(useAppStore.getState().currentView).toBe("settings");
  // Asking again repeats the whole request, its id included.
  expect(host.requests[1]).toEqual(host.requests[0]);
  expect(host.outcomes).toEqual(["opened"]);
});

test("a page that the user leaves while it loads is given up, and so is one that they cancel", async () => {
  const { host, hook, navigate, goTo } = setUp();
  goTo(plan);
  // Nothing displays the plan in this test, so the hook is still waiting when this fires one
  // second into the six. The user's own move wins: the journey fails and they stay at home.
  setTimeout(() => useAppStore.setState({ currentView: "home" }), 1_000);
  expect(await navigate()).toBe("failed");
  expect(useAppStore.getState().currentView).toBe("home");

  setTimeout(() => hook.result.current.cancel(), 1_000);
  expect(await navigate()).toBe("cancelled");
  // Both permits had been spent by then, so the host is told how each journey ended.
  expect(host.outcomes).toEqual(["failed", "cancelled"]);
});

test("unsaved text keeps the user where they are, and a void permit fails", async () => {
  const { host, navigate, goTo } = setUp();
  goTo(settings);
  // The user declines to discard their text, so the journey stops as "cancelled" rather than
  // "failed".
  const guard = vi.spyOn(useAppStore.getState(), "confirmDiscardEditorChanges").mockResolvedValue(false);
  expect(await navigate()).toBe("cancelled");
  guard.mockRestore();
  host.place = null;
  expect(await navigate()).toBe("failed");
  expect(useAppStore.getState().currentView).toBe("home");
  // Neither attempt got as far as a journey, so there is no outcome to report.
  expect(host.outcomes).toEqual([]);
});

test("moving on withdraws an answer under way, and choices on offer", async () => {
  const { host, hook, navigate } = setUp();
  // The view changes before the answer is out, so a ready decision arrives for a user who has
  // already moved on. It is dropped, and its request is withdrawn at the host.
  host.verdict = async () => {
    useAppStore.setState({ currentView: "skills" });
    return { kind: "ready", candidate: settings, token: "t" };
  };
  expect(await navigate()).toBe("cancelled");
  expect(host.cancelled).toEqual([host.requests[0]!.requestId]);
  expect(useAppStore.getState().currentView).toBe("skills");

  host.verdict = () => ({ kind: "clarify", candidates: [{ candidate: settings, token: "t" }] });
  // Each move touches something different: sharing, a panel, the content's place, and whether the
  // hook is open. They are not undone between rounds, so closing the hook has to come last, as
  // each round first needs a new offer.
  const moves = [
    () => useCopilotStore.getState().setSharing(false),
    () => useAppStore.setState({ workflowPanelOpen: true }),
    () => useContentNavigation.getState().section("w", "W", "home"),
    () => hook.rerender({ open: false }),
  ];
  for (const move of moves) {
    expect(await navigate()).toBe("clarify");
    expect(hook.result.current.choices).toHaveLength(1);
    await act(async () => move());
    expect(hook.result.current.choices).toEqual([]);
    expect(host.cancelled.at(-1)).toBe(host.requests.at(-1)!.requestId);
  }
});

test("only the latest request's assessment is kept, even when it comes before the decision", async () => {
  const { host, hook, navigate, assess } = setUp();
  const evaluated = { mode: "observe", status: "evaluated" } as const;
  // The assessment is emitted before the decision returns. The decision's own "pending" must not
  // overwrite it.
  host.verdict = async ({ requestId }) => {
    await assess({ ...evaluated, requestId });
    return { kind: "chat" };
  };
  await navigate();
  expect(hook.result.current.assessment).toMatchObject(evaluated);
  const { requestId } = host.requests[0]!;
  host.verdict = () => ({ kind: "chat" });
  await navigate();
  // This is a late comment on the first request. The second one is the latest, so its "pending"
  // stays.
  await assess({ ...evaluated, requestId });
  expect(hook.result.current.assessment).toMatchObject({ status: "pending" });
});
