/** An island with a boat before it, in the colours of the theme. */
export function Landscape({ className }: { className: string }) {
  // Later shapes paint over earlier ones, so their order matters. The scene covers its box and is
  // cropped evenly: in a square of 120 units, 60 of the 240 are cut off on either side.
  return (
    <svg
      className={className}
      viewBox="0 0 240 120"
      preserveAspectRatio="xMidYMid slice"
      fill="currentColor"
      aria-hidden="true"
    >
      <rect width="240" height="120" opacity="0.08" />
      <circle cx="52" cy="34" r="11" opacity="0.16" />
      <path d="M70 86c34-6 62-28 82-54l5-2 4-6 4 6 6 3c18 26 42 44 69 49v4Z" opacity="0.3" />
      <path d="M0 86V72c20-8 38-7 56 1 14 7 30 11 48 13Z" opacity="0.2" />
      <rect y="86" width="240" height="34" opacity="0.44" />
      <path d="M96 88v13h-8Zm2 3 6 10h-6Zm-14 12h24l-4 5H88Z" className="fill-app" />
    </svg>
  );
}
