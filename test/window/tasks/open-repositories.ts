import { installEngine } from "@test/support/engine";
import { createRepo, fakeGitHub } from "@test/support/git";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { openProject, runCommand } from "../sessions/open-project";

/** A tool call of the agent that writes a file. */
export const edit = (path: string, content: string) => ({
  name: "write",
  args: { path, content },
  result: "Done",
  write: { path, content },
});

/** The window on "shop", which is published like "api" beside it. */
export async function openRepositories() {
  const github = fakeGitHub();
  const [home, bin] = [tempDir("home"), tempDir("bin")];
  const shop = createRepo("shop", { "cart.ts": "old cart\n", "tax.ts": "old tax\n" });
  const api = createRepo("api", { "prices.ts": "old prices\n" });
  const remotes = { shop: github.publish(shop, "acme/shop"), api: github.publish(api, "acme/api") };
  const engine = installEngine({}, { home });
  const folderDialog = standInProgram(bin, "zenity");
  const app = await openProject(engine, {
    home,
    workspace: shop,
    env: { PATH: `${bin}:${process.env.PATH}` },
  });
  const { page, button } = app;
  const dialog = page.getByRole("dialog");
  const pick = (folder: string) => folderDialog.answerWith({ stdout: `${folder}\n` });

  async function addToSet(folder: string, name: string) {
    pick(folder);
    await button("Add repository…").click();
    await dialog.getByRole("group", { name: folder }).getByRole("textbox").fill(name);
  }

  const bar = page.getByRole("region", { name: "Repositories of this linked task" });
  const repoButton = (name: string, pressed?: boolean) =>
    bar.getByRole("button", { name, pressed, exact: true });
  // The assertions check nothing at run time: with no active workspace this throws, and with one
  // that has no linked task it gives undefined.
  const activeTask = async () =>
    (await page.evaluate(() => window.oruDesktop.workspace.getActive()))!.linkedTask!;

  /** Gives the worktrees of shop and api. */
  async function startTask(name: string) {
    const members = [
      { name: "shop", sourcePath: shop, role: "main" as const },
      { name: "api", sourcePath: api, role: "linked" as const },
    ];
    await page.evaluate((members) => oruDesktop.repoSets.save({ name: "Store", members }), members);
    await runCommand(page, "linked-task");
    await dialog.getByRole("textbox", { name: "Task name" }).fill(name);
    await page.keyboard.press("Enter");
    // Only when shop's button is the pressed one does activeTask read the new task and not what
    // was open before.
    await repoButton("shop main clean", true).waitFor();
    await dialog.waitFor({ state: "hidden" });
    // The cast checks neither length nor order; callers rely on shop's worktree coming before
    // api's.
    return (await activeTask()).repos.map(({ workPath }) => workPath) as [string, string];
  }

  return {
    ...app,
    startTask,
    github,
    engine,
    shop,
    api,
    remotes,
    dialog,
    bar,
    repoButton,
    activeTask,
    pick,
    addToSet,
  };
}
