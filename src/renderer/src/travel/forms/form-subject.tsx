import { Meta } from "@renderer/kit/head";

export interface FormSubjectProps {
  name: string;
  /** What tells it from others of that name, and how much of it is left. */
  line: string;
}

/** Says at the head of a form which payment, charge or invoice it changes. */
export function FormSubject({ name, line }: FormSubjectProps) {
  return (
    <Meta data-span="full">
      <strong className="strong">{name}</strong>
      <span className="quiet">{line}</span>
    </Meta>
  );
}
