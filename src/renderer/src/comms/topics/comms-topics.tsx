interface CommsTopicsProps {
  /** Opens on the brief preview. */
  brief?: boolean;
  onBack(): void;
}

export function CommsTopics(_props: CommsTopicsProps) {
  return null;
}
