import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";

/** What every dialog that writes to the money of a trip, a client or a supplier is given. */
export interface MoneyDialogProps {
  workspaceId: string;
  model: ZolModel;
  /** Tells whose money it is. */
  state: TravelOperationsState;
  close(): void;
}
