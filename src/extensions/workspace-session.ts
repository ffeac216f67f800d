/*
 * Makes addReadAccess the whole extension, without any draft tools.
 */
import { defineExtension } from "./engine-api";
import { addReadAccess } from "./workspace/read-access";

export default defineExtension(addReadAccess);
