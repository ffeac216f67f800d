import type { WindowControls } from "@main/ipc/window-controls";
import { loadAppSettings, saveAppSettings } from "@main/settings/settings-store";
import type { Tray, TrayMenuItem } from "@main/shell/desktop-types";
import type { Shell } from "@main/shell/shell";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { i18n, t } from "@shared/i18n/translate";
import { createSerialQueue } from "@shared/util/serial-queue";
import { showNotification } from "../show-notification";
import { detectLinuxTrayHost } from "./linux-tray-host";
import { trayIsSupported } from "./tray-decision";

/** At login the panel may come up after the application. */
const PANEL_WAIT_MS = 5000;

/** Keeps the application behind a tray icon, and never lets a window hide where no icon could bring it back. */
export class TrayManager {
  private icon: Tray | null = null;
  private enabled = false;
  private hasHost = false;
  private hintHandled = false;
  private warned = false;
  private readonly enqueue = createSerialQueue();

  constructor(
    private readonly shell: Shell,
    private readonly windowControls: WindowControls,
    private readonly iconPath: string,
  ) {}

  isTrayEnabled(): boolean {
    return this.enabled;
  }

  isTrayAvailable(): boolean {
    return this.hasHost && this.icon?.isShown() === true;
  }

  /** Never fails; resolves when it is known whether the tray works. */
  async setTrayEnabled(enabled: boolean): Promise<void> {
    this.enabled = enabled;
    this.hasHost = false;
    if (!enabled) {
      if (this.icon) this.showWindow();
      return this.destroyTray();
    }
    await this.enqueue(() => this.createTray());
    await this.enqueue(this.findHost);
    if (!this.hasHost) setTimeout(() => void this.warnNoTrayOnce(), PANEL_WAIT_MS).unref();
  }

  destroyTray(): void {
    i18n.off("languageChanged", this.applyTrayText);
    this.icon?.destroy();
    this.icon = null;
  }

  /** Once per profile, tells the user where the window went. */
  async notifyFirstHide(): Promise<void> {
    if (this.hintHandled) return;
    this.hintHandled = true;
    if ((await loadAppSettings()).hasSeenTrayHint) return;
    // A failed save is in the log; all it costs is the hint once more after a restart.
    await saveAppSettings({ hasSeenTrayHint: true }).catch(() => {});
    await this.notify(t("tray.stillRunningTitle"), t("tray.stillRunningBody"));
  }

  private readonly findHost = async () => {
    this.hasHost = this.icon !== null && (process.platform !== "linux" || (await detectLinuxTrayHost()));
    if (!this.isTrayAvailable() && this.windowControls.getWindow()?.isHidden()) this.showWindow();
  };

  private async createTray(): Promise<void> {
    if (this.icon || !trayIsSupported(process.platform)) return;
    try {
      this.icon = await this.shell.trays.create({
        iconPath: this.iconPath,
        tooltip: ORU_DESKTOP_PRODUCT_NAME,
        menu: this.buildMenu(),
        onClick: this.showWindow,
        onPanelChange: () => void this.enqueue(this.findHost),
      });
    } catch (error) {
      return console.error("[tray] Failed to create tray icon:", error);
    }
    i18n.on("languageChanged", this.applyTrayText);
    // Switched off again while the icon was being made.
    if (!this.enabled) this.destroyTray();
  }

  private buildMenu(): TrayMenuItem[] {
    return [
      { label: t("tray.show"), click: this.showWindow },
      { type: "separator" },
      { label: t("app.quit"), click: () => this.shell.app.quit() },
    ];
  }

  private readonly applyTrayText = () => this.icon?.setMenu(this.buildMenu());

  private readonly showWindow = () => this.windowControls.getWindow()?.show();

  private async warnNoTrayOnce(): Promise<void> {
    if (this.warned || !this.enabled || this.isTrayAvailable()) return;
    this.warned = true;
    console.warn("[tray] No system-tray host detected; minimize to tray falls back to closing normally.");
    await this.notify(t("tray.unavailableTitle"), t("tray.unavailableBody"));
  }

  private notify(title: string, body: string): Promise<void> {
    return showNotification(this.shell, { title, body, iconPath: this.iconPath });
  }
}
