export interface CommsPersonProfileProps {
  personId: string;
  /** A private cloud contact, shown without a link to a local person. */
  directCloudId?: string;
  name: string;
  onBack(): void;
  onOpenConnections(): void;
}

export function CommsPersonProfile(_props: CommsPersonProfileProps) {
  return null;
}
