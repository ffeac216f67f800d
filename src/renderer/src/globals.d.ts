/**
 * Types the global `oruDesktop` bridge, so renderer code calls it without an import.
 */
declare var oruDesktop: import("@shared/bridge/oru-desktop").OruDesktop;
