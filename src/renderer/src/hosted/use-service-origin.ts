import { MORLEX_ORIGIN } from "@shared/app/product-name";
import { useEffect, useState } from "react";

/** The service that this run of the application signs in to. */
export function useServiceOrigin(): string {
  const [origin, setOrigin] = useState(MORLEX_ORIGIN);
  useEffect(() => {
    oruDesktop.hosted.origin().then(
      (reply) => reply.ok && setOrigin(reply.value),
      () => {},
    );
  }, []);
  return origin;
}
