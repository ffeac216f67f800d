import { DEFAULT_PERMISSION_MODE, type PermissionMode } from "@shared/permissions/permission-mode";
import { useState } from "react";

export interface ModeControlProps {
  value: PermissionMode | undefined;
  /** That of a running turn, which a choice doesn't change any more. */
  running?: PermissionMode;
  onChange(mode: PermissionMode): Promise<void> | void;
}

/** A menu of modes that closes only once the choice has taken effect. */
export function useModeChoice({
  value = DEFAULT_PERMISSION_MODE,
  running = value,
  onChange,
}: ModeControlProps) {
  const [open, onOpenChange] = useState(false);
  const [saving, setSaving] = useState(false);

  async function choose(mode: PermissionMode) {
    setSaving(true);
    try {
      await onChange(mode);
      onOpenChange(false);
    } catch {
      // The menu stays open, with the old mode still checked.
    } finally {
      setSaving(false);
    }
  }

  return {
    current: running,
    /** Holds from the next message. */
    next: running === value ? undefined : value,
    menuProps: { open, onOpenChange, ignoresLetters: true },
    itemProps: (mode: PermissionMode) => ({
      checked: mode === value,
      disabled: saving,
      staysOpen: true,
      onSelect: () => void choose(mode),
    }),
  };
}
