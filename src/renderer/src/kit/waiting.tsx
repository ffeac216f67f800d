import { Spinner } from "./spinner";
import "./waiting.css";

/** One quiet line where the content will be. */
export function Waiting({ children }: { children: string }) {
  return (
    <p className="waiting" role="status">
      <Spinner />
      {children}
    </p>
  );
}
