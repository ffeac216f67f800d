import type { Shell } from "@main/shell/shell";
import type { HostChannels } from "./channels";
import type { WindowControls } from "./window-controls";

/** What every handler group receives. One that needs a service names it beside this; `app` hands it in. */
export interface IpcContext extends HostChannels {
  shell: Shell;
  windowControls: WindowControls;
  /** The application icon, for notifications and the tray; empty when there is none. */
  iconPath: string;
  /** Files the user picked in the attachment dialog during this run; readable wherever they lie. */
  approvedAttachmentPaths: Set<string>;
}
