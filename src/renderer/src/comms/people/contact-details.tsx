/*
 * Shows the saved fields of the linked cloud contact in groups, and opens a dialog to add another.
 * Rows and dialog change nothing themselves: they call the cloud half of the profile, which sends
 * the request, reads the contact again and updates the store that both render from. The dialog
 * stays open on a failure and closes itself after a success.
 */
import { Button } from "@renderer/kit/button";
import { DialogHead, DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { Head } from "@renderer/kit/head";
import { Plus } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { AddField, ContactFieldRow } from "./contact-fields";
import type { Profile } from "./profile";
import { ProfileFailure } from "./profile-failure";
import { contactGroups } from "./profile-rules";
import { isProfileBusy } from "./profile-state";

/** The addresses, numbers and other details that are saved with the linked cloud contact. */
export function ContactDetails({ profile }: { profile: Profile }) {
  const { t } = useTranslation();
  const [adding, setAdding] = useState(false);
  const state = useStore(profile.store);
  const { cloudId, cloud } = state;
  // Before the contact has been read there are no groups either. The text about having no details
  // therefore also asks for `cloud`, or it would show while loading.
  const groups = cloud ? contactGroups(cloud) : [];
  return (
    <section>
      <Head title={t("commsPerson.contactDetails")}>
        <Button icon={Plus} onClick={() => setAdding(true)}>
          {t("commsPerson.addDetail")}
        </Button>
      </Head>
      {cloud && groups.length === 0 && <p className="quiet">{t("commsPerson.noSavedDetails")}</p>}
      <div className="grid gap-6 @min-[600px]:grid-cols-2 @min-[900px]:grid-cols-3">
        {groups.map(({ name, fields }) => (
          <div key={name} className="grid min-w-0 content-start gap-2">
            <h3 className="quiet">{t(`commsPerson.${name}`)}</h3>
            {fields.map((item) => (
              <ContactFieldRow
                key={item.id}
                item={item}
                cloudId={cloudId}
                zone={profile.zone}
                busy={isProfileBusy(state)}
                onChange={profile.cloud.mutate}
                onReplacePoint={profile.cloud.replace}
              />
            ))}
          </div>
        ))}
      </div>
      {adding && <AddDialog profile={profile} onClose={() => setAdding(false)} />}
    </section>
  );
}

/**
 * Holds what belongs to one opening of the dialog. The parent mounts it anew each time, so a
 * former refusal is not shown again.
 */
function AddDialog({ profile, onClose }: { profile: Profile; onClose(): void }) {
  const { t } = useTranslation();
  const state = useStore(profile.store);
  // The error in the store may come from any change of the profile. This flag limits the dialog to
  // showing it after an add of its own has failed.
  const [wasRefused, setWasRefused] = useState(false);
  // A ref and not state, because `add` reads it after waiting and needs the present value, not
  // that of the render it started in. The effect sets it on mounting too, since React's strict
  // mode runs the cleanup once and then the effect again.
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  // A failed add resolves to false and does not reject, so the flag is set after either outcome
  // and a success clears it.
  async function add(kind: string, value: string, label: string): Promise<boolean> {
    const saved = await profile.cloud.add({ kind, label, displayValue: value });
    setWasRefused(!saved);
    // It may have been closed, and another one opened, before the answer came.
    if (saved && isShown.current) onClose();
    // `AddField` needs the outcome as well: it empties its inputs on true and keeps the text on
    // false.
    return saved;
  }
  return (
    <DialogOverlay onDismiss={onClose} firm>
      <DialogSheet>
        <DialogHead
          title={t("commsPerson.addDetail")}
          closeLabel={t("commsPerson.close")}
          onClose={onClose}
        />
        <div className="body grid gap-4">
          {/* The profile tells it, too, which nobody can read behind the dialog. */}
          {wasRefused && state.error && <ProfileFailure error={state.error} />}
          <AddField cloudId={state.cloudId} busy={isProfileBusy(state)} onAdd={add} />
        </div>
      </DialogSheet>
    </DialogOverlay>
  );
}
