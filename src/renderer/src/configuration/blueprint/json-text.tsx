/** A part of a blueprint as it is stored. */
export function JsonText({ value }: { value: unknown }) {
  return (
    <pre className="code small scroll max-h-80 rounded-control bg-wash px-3 py-2 wrap-anywhere whitespace-pre-wrap">
      {formatted(value ?? null)}
    </pre>
  );
}

export const formatted = (value: unknown) => JSON.stringify(value, null, 2);
