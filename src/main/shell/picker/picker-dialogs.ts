import { t } from "@shared/i18n/translate";
import type { Dialogs } from "../desktop-types";

const fail = () => Promise.reject(new Error(t("app.noDisplayForDialog")));
export const pickerDialogs: Dialogs = { open: fail, save: fail, confirmWarning: fail, showError: fail };
