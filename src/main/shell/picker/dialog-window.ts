import { randomUUID } from "node:crypto";
import { mkdtemp, realpath, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Html } from "@main/util/html";
import { isOwnPeer } from "@main/util/local-peer";
import { t } from "@shared/i18n/translate";
import { TargetGoneError } from "../browser/protocol";
import { openStage } from "../browser/stage";
import type { Tab } from "../browser/tab";
import { hasDisplay } from "../display";
import type { Site } from "../server/loopback-server";
import { refuse } from "../server/responses";
import { untilPageArrived } from "../window/page-arrival";
import { findWorkArea } from "../window/placement";
import { WindowFrame } from "../window/window-frame";
import { documentOf } from "./pages";

const DIALOG_ORIGIN = "http://oru-dialog.localhost";

export interface Dialog<Answer> {
  title: string;
  size: { width: number; height: number };
  /** What Escape and closing the window mean. */
  cancelled: Answer;
  /** From what the user did, the next page or the answer. */
  step(query: URLSearchParams): Promise<Html | Answer> | Html | Answer;
}

async function centre(tab: Tab, { width, height }: Dialog<unknown>["size"]) {
  const area = await findWorkArea(tab);
  const x = Math.round(area.x + (area.width - width) / 2);
  const y = Math.round(area.y + (area.height - height) / 2);
  await new WindowFrame(tab).place({ bounds: { x, y, width, height }, minWidth: 0, minHeight: 0 });
}

/** A dialog has a browser of its own: it works when the window could not open, and no page can drive it. */
export async function showDialog<Answer>(dialog: Dialog<Answer>): Promise<Answer> {
  if (!hasDisplay()) throw new Error(t("app.noDisplayForDialog"));
  const path = `/${randomUUID()}`;
  const profileDir = await mkdtemp(join(tmpdir(), "morlex-oru-dialog-"));
  try {
    const stage = await openStage({
      profileDir,
      url: DIALOG_ORIGIN + path,
      bounds: { x: 0, y: 0, ...dialog.size },
    });
    let answer = dialog.cancelled;
    const site: Site = {
      async answer({ pathname, searchParams }, request, response) {
        // Others see its address in the list of running programs, and could choose files in the user's name.
        if (pathname !== path || !(await isOwnPeer(request.socket))) return refuse(response, 404);
        const next = searchParams.has("cancel") ? dialog.cancelled : await dialog.step(searchParams);
        if (next instanceof Html) {
          response.setHeader("content-type", "text/html").end(documentOf(dialog.title, next));
        } else {
          answer = next;
          response.writeHead(204).end();
          await stage.close();
        }
      },
    };
    const tab = await stage.tab;
    await centre(tab, dialog.size).catch(() => {});
    tab.session.post("Page.enable");
    stage.server.serve({ sites: new Map([[DIALOG_ORIGIN, site]]), mayGoOut: () => false });
    await untilPageArrived(tab).catch(async (error) => {
      await stage.close();
      // Closed by the user before it had loaded.
      if (!(error instanceof TargetGoneError)) throw error;
    });
    await stage.ended;
    return answer;
  } finally {
    // For some browsers it was moved, and only a link left.
    for (const folder of [await realpath(profileDir).catch(() => profileDir), profileDir])
      rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
  }
}
