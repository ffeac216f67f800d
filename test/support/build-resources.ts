export { buildResources as setup } from "../../scripts/build.mjs";
