import type { CommsRequest } from "@shared/comms/comms-request";
import type { CloudContactPoint, ContactField } from "./person";

export interface ContactFieldRowProps {
  item: ContactField;
  cloudId: string;
  zone: string;
  busy: boolean;
  /** Sends one change; true once it is done and shown. */
  onChange(request: CommsRequest): Promise<boolean>;
  /** The value of a point can't be changed: another takes its place. */
  onReplacePoint(item: CloudContactPoint, value: string, labels: string[]): Promise<boolean>;
}

export function ContactFieldRow(_props: ContactFieldRowProps) {
  return null;
}

export interface AddFieldProps {
  busy: boolean;
  /** True once it is saved. */
  onAdd(kind: string, value: string, label: string): Promise<boolean>;
}

export function AddField(_props: AddFieldProps) {
  return null;
}
