/** The same in every language, so never a text of the catalogue. */
export const ORU_DESKTOP_PRODUCT_NAME = "Morlex Oru";

/** The application's id for systems that want a reverse-domain one. */
export const MORLEX_ORU_APP_ID = "example.morlex.oru";

/** The maker's hosted service. */
export const MORLEX_ORIGIN = "https://morlex.example";

export const MORLEX_ORU_RELEASES_URL = `${MORLEX_ORIGIN}/oru/releases`;
