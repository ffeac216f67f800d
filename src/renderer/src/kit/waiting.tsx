import { Spinner } from "./spinner";
import "./waiting.css";

/** One quiet line where the content will be. The hub waits for that before it puts a view back to where the user left it. */
export function Waiting({ children }: { children: string }) {
  return (
    <p className="waiting" role="status" data-navigation-ready="false">
      <Spinner />
      {children}
    </p>
  );
}
