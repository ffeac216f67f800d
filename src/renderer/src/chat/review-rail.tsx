/**
 * Draws an empty aside of fixed width, whatever the placement.
 */
export function ReviewRail(_props: { placement: "beside" | "stacked" }) {
  return <aside className="w-80 flex-none bg-margin" />;
}
