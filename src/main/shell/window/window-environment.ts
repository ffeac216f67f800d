import type { Stage } from "../browser/stage";
import type { SchemeHandlers } from "../server/scheme-site";
import type { Router } from "../transport/router";
import type { DownloadOptions } from "./downloads";

/** What a window needs of the shell around it. */
export interface WindowEnvironment {
  openStage(): Promise<Stage>;
  profileDir: string;
  /** Where a picture of the window is kept when there is no display. */
  picturePath: string | undefined;
  router: Router;
  schemes: SchemeHandlers;
  downloads: DownloadOptions;
  onKey(chord: string): void;
  onFailure(error: Error): void;
}
