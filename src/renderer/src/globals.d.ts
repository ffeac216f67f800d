declare var oruDesktop: import("@shared/ipc/oru-desktop").OruDesktop;
