import type { GlobalShortcuts } from "@main/shell/desktop-types";
import { shortcutAccelerator } from "@shared/shortcuts/shortcut-binding";
import { createSerialQueue } from "@shared/util/serial-queue";

/** The one key that starts and stops dictation while another application is in front. */
export class GlobalDictationShortcut {
  private accelerator: string | null = null;
  // Registering takes a moment; a second binding must not overtake the first and leave both keys grabbed.
  private readonly enqueue = createSerialQueue();

  constructor(
    private readonly registry: GlobalShortcuts,
    private readonly onPress: () => void,
    private readonly onFailure: (accelerator: string) => void,
  ) {}

  apply(binding: string | null): Promise<void> {
    return this.enqueue(async () => {
      const wanted = shortcutAccelerator(binding);
      if (wanted === this.accelerator) return;
      if (this.accelerator) this.registry.unregister(this.accelerator);
      this.accelerator = null;
      if (!wanted) return;
      if (await this.registry.register(wanted, this.onPress)) this.accelerator = wanted;
      else this.onFailure(wanted);
    });
  }
}
