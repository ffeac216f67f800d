/** Injected by the host before any other code of the page, of a preview or of a worker. */
import type { Boot } from "@shared/shell/page-boot";
import { guardPreview } from "./guards/preview-guards";
import { setUpPage } from "./page";
import { routeSchemes } from "./scheme-fetch";

/** The argument of the function that the host wraps around this script. */
declare const ORU_BOOT: Boot;

if (ORU_BOOT.role === "worker") routeSchemes(ORU_BOOT.schemeRoute);
else if (ORU_BOOT.role === "preview") guardPreview(ORU_BOOT.platform);
else if (window === window.top && location.origin === ORU_BOOT.origin) setUpPage(ORU_BOOT);
