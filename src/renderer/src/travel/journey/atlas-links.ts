import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";

/** Where the pictures and maps of the journey atlas come from, or what they stand for. */
export const ATLAS_LINKS = {
  aircraftModel: {
    label: `${ORU_DESKTOP_PRODUCT_NAME} · CC BY 4.0`,
    url: "https://creativecommons.org/licenses/by/4.0/",
  },
  ride: "https://www.uber.com/us/en/ride/uberxl/",
  map: "https://www.openstreetmap.org/copyright",
};
