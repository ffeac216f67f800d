import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createDesktopServices } from "@main/shell/desktop/desktop-services";
import { preferredLanguages } from "@main/shell/desktop/preferred-languages";
import { systemFolder } from "@main/shell/desktop/system-folders";
import { createFakeShell } from "@test/support/fake-shell";
import { standInProgram } from "@test/support/programs";
import { freshHome, tempDir } from "@test/support/sandbox";
import { afterEach, describe, expect, test, vi } from "vitest";

afterEach(() => vi.unstubAllEnvs());

/** A desktop that has no programs but those a test puts into `bin`. */
function bareDesktop() {
  const bin = tempDir("bin");
  // Programs installed on the machine would otherwise be found and open real dialogs.
  vi.stubEnv("PATH", bin);
  const { dialogs: fallbackDialogs, notifications: pageNotifications } = createFakeShell();
  const services = createDesktopServices({
    appName: () => "Morlex Oru",
    secureStorageName: () => "Morlex Oru",
    nativeWindowId: () => undefined,
    loadFallbackDialogs: async () => fallbackDialogs,
    pageNotifications,
  });
  return { ...services, bin, fallbackDialogs, pageNotifications };
}

describe.runIf(process.platform === "linux")("on Linux", () => {
  test("chosen files come back whole, whatever their names hold", async () => {
    const { dialogs, bin } = bareDesktop();
    const paths = ["/a|b.png", "/line\nbreak.txt", "/<b>"];
    // Paths are joined by "//", and each begins with a slash, so three slashes stand between two
    // of them. A bar or a line break inside a name therefore splits nothing.
    const zenity = standInProgram(bin, "zenity", { stdout: `${paths.join("//")}\n` });

    const filters = [{ name: "Images", extensions: ["png"] }];
    expect(await dialogs.open({ kind: "files", title: "--help", filters })).toEqual(paths);
    // The title is joined to its option by "=", so a title that looks like an option stays a
    // title. The pattern is given in capitals too, for files such as A.PNG.
    expect(zenity.calls()[0]).toEqual(
      expect.arrayContaining(["--title=--help", "--file-filter=Images | *.png *.PNG"]),
    );
  });

  test("a cancelled dialog is an answer, one that can't be shown is a failure", async () => {
    const { dialogs, bin } = bareDesktop();
    const question = { message: "Sure?", confirmLabel: "Discard", cancelLabel: "Keep" };
    // Exit code 1 with a harmless warning is a cancelled dialog. The failure further down has the
    // same code and differs in its error text alone.
    const zenity = standInProgram(bin, "zenity", { exitCode: 1, stderr: "Gtk-WARNING: some theme" });
    expect(await dialogs.open({ kind: "folder" })).toEqual([]);
    expect(await dialogs.save({})).toBeNull();
    expect(await dialogs.confirmWarning(question)).toBe(false);

    zenity.answerWith({ exitCode: 1, stderr: "Gtk-WARNING: cannot open display:" });
    await expect(dialogs.open({ kind: "folder" })).rejects.toThrow("could not show the dialog");
    zenity.answerWith({});
    expect(await dialogs.confirmWarning(question)).toBe(true);
    zenity.answerWith({ stdout: "/chosen\n" });
    expect(await dialogs.open({ kind: "folder" })).toEqual(["/chosen"]);
  });

  test("a file is saved at home, unless the caller names a folder", async () => {
    const { home } = freshHome();
    const { dialogs, bin } = bareDesktop();
    const zenity = standInProgram(bin, "zenity", {});
    for (const defaultPath of ["Invoice 12.pdf", "/trips/a.pdf"]) await dialogs.save({ defaultPath });
    const places = zenity.calls().map((args) => args.find((arg) => arg.startsWith("--filename=")));
    // A bare name is put into the home folder, while a full path is passed on as it is.
    expect(places).toEqual([`--filename=${home}/Invoice 12.pdf`, "--filename=/trips/a.pdf"]);
  });

  test("without zenity kdialog asks, and without either our own dialog does", async () => {
    const { dialogs, bin, fallbackDialogs } = bareDesktop();
    fallbackDialogs.open.mockResolvedValue(["/own"]);
    expect(await dialogs.open({ kind: "folder" })).toEqual(["/own"]);
    // The program appears after the first dialog and is still used, so the search is not settled
    // once at the start.
    standInProgram(bin, "kdialog", { stdout: "/kde\n" });
    expect(await dialogs.open({ kind: "folder" })).toEqual(["/kde"]);
  });

  test("a double click opens one dialog, and the next click another", async () => {
    const { dialogs, fallbackDialogs } = bareDesktop();
    const answers: ((paths: string[]) => void)[] = [];
    fallbackDialogs.open.mockImplementation(() => new Promise((answer) => answers.push(answer)));
    const first = dialogs.open({ kind: "file" });
    // While the first dialog is open the second call answers at once with nothing chosen, just
    // like a cancelled one.
    expect(await dialogs.open({ kind: "file" })).toEqual([]);
    await expect.poll(() => answers.length).toBe(1);
    answers[0]!(["/a"]);
    expect(await first).toEqual(["/a"]);
    // The first dialog has been answered, so this call must open a new one. It stays unanswered,
    // hence no await.
    void dialogs.open({ kind: "folder" });
    await expect.poll(() => answers.length).toBe(2);
  });

  test("a link opens through xdg-open, and the call fails when nothing opens it", async () => {
    const { opener, bin } = bareDesktop();
    await expect(opener.openUrl("https://example.org/")).rejects.toThrow("xdg-open");
    const xdgOpen = standInProgram(bin, "xdg-open");
    // The address reaches the program as one argument, unchanged. A shell on the way would run
    // what is in the brackets.
    await opener.openUrl("https://example.org/?a=$(b)");
    // Revealing a file opens the folder that holds it.
    await opener.revealFile("/some/folder/file.md");
    // This would be read as an option by xdg-open. It is refused, and the list of calls below has
    // no trace of it.
    await expect(opener.openUrl("--manual")).rejects.toThrow();
    await expect.poll(xdgOpen.calls).toEqual([["https://example.org/?a=$(b)"], ["/some/folder"]]);
  });

  test("without a bus notify-send shows a notification, and without that the window does", async () => {
    const { notifications, bin, pageNotifications } = bareDesktop();
    const onClick = vi.fn();
    await notifications.show({ title: "-rf", body: "a <b>", onClick });
    expect(pageNotifications.show).toHaveBeenCalledOnce();

    // Printing "default" is how notify-send reports a click on the notification, so the handler
    // must run.
    const notifySend = standInProgram(bin, "notify-send", { stdout: "default\n" });
    await notifications.show({ title: "-rf", body: "a <b>", onClick });
    await expect.poll(() => onClick.mock.calls).toHaveLength(1);
    // The "--" ends the options, which keeps the title "-rf" from being read as some. The body is
    // escaped and the title is not.
    expect(notifySend.calls()[0]?.slice(-3)).toEqual(["--", "-rf", "a &lt;b&gt;"]);
  });

  test("a notify-send that complains and then waits has shown nothing", async () => {
    const { notifications, bin, pageNotifications } = bareDesktop();
    // The full path to sleep is needed because PATH holds just the test's folder. The program runs
    // on for a minute, so the fallback has to act on the complaint and not wait for the exit.
    const script = "#!/bin/sh\necho 'Failed to connect to proxy' >&2\nexec /bin/sleep 60\n";
    writeFileSync(join(bin, "notify-send"), script, { mode: 0o755 });
    await notifications.show({ title: "Done", body: "", onClick() {} });
    await expect.poll(() => pageNotifications.show.mock.calls).toHaveLength(1);
  });

  test("without a keyring nothing is encrypted", async () => {
    const { secrets } = bareDesktop();
    // The address leads nowhere, so a keyring on the machine's real bus can't answer.
    vi.stubEnv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere");
    expect(await secrets.getBackend()).toBe("unavailable");
    await expect(secrets.encrypt("token")).rejects.toThrow("unavailable");
  });

  test("languages come from the locale variables, in order", () => {
    vi.stubEnv("LANGUAGE", "zh_CN:de");
    vi.stubEnv("LC_ALL", "C");
    vi.stubEnv("LANG", "sr_RS.UTF-8@latin");
    // LANGUAGE comes first with its list in order. "C" names no language and is skipped, and
    // "sr_RS.UTF-8@latin" loses its encoding and modifier.
    expect(preferredLanguages()).toEqual(["zh-CN", "de", "sr-RS"]);
  });

  test("user folders are where the desktop noted them", () => {
    const { home } = freshHome();
    mkdirSync(join(home, ".config"));
    writeFileSync(join(home, ".config/user-dirs.dirs"), 'XDG_DESKTOP_DIR="$HOME/桌面"\n');
    // The file's $HOME stands for the home folder. Documents has no entry there and gets its usual
    // name.
    expect(systemFolder("desktop")).toBe(join(home, "桌面"));
    expect(systemFolder("documents")).toBe(join(home, "Documents"));
  });
});
