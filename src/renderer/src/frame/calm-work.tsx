/**
 * An empty scroll area that takes up the remaining height.
 */
export function CalmWork() {
  return <div className="scroll min-h-0 flex-1" />;
}
