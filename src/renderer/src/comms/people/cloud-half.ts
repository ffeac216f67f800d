import type { CommsRequest } from "@shared/comms/comms-request";
import { createStaleGuard, takeNewest } from "@shared/util/stale-guard";
import { type CloudContactPoint, cloudLinkReply, cloudPhotoReply, type Namesake } from "./cloud-person";
import {
  addDetail,
  addPoint,
  isPointKind,
  type NewDetail,
  readCloudPerson,
  replacePoint,
} from "./contact-steps";
import { createContact as createOnce, readNamesakes } from "./new-contact";
import { type LocalIdentity, personReply } from "./person";
import { changeError, NO_MATCH, type ProfileContext, type ProfileError } from "./profile-state";

/** The private cloud contact that the user has linked to a person, or may link. */
export function createCloudHalf({ personId, directCloudId, name, store, request }: ProfileContext) {
  const { getState: now, setState: set } = store;
  const newest = createStaleGuard();
  /** A second contact of the same name would be the double of the first, whatever was looked at since. */
  let createdBefore = "";
  /** The contacts of the person's name; undefined until they have been read. */
  let namesakes: Namesake[] | undefined;

  async function readLink(): Promise<string> {
    const { link } = cloudLinkReply.parse(await request({ kind: "cloudLinkShow", id: personId }));
    return link.cloud_person_id;
  }

  /** What a former load fails with is of no interest to what has become of the contact. */
  async function load(): Promise<void> {
    const isNewest = newest.begin();
    await loadWhile(isNewest).catch((error) => {
      if (isNewest()) throw error;
    });
  }

  async function loadWhile(isNewest: () => boolean): Promise<void> {
    const cloudId = directCloudId ?? (await readLink());
    if (!isNewest()) return;
    set({ cloudId });
    if (!cloudId) {
      const matches = await readNamesakes(request, name);
      namesakes = matches;
      if (isNewest()) set({ ...NO_MATCH, matches, cloud: null, photo: "" });
      return;
    }
    const cloud = await readCloudPerson(request, cloudId);
    if (!isNewest()) return;
    set({ ...NO_MATCH, cloud });
    const photo = cloud.photoAvailable ? await readPhoto(cloudId) : "";
    if (isNewest()) set({ photo });
  }

  /** Without its photo a person is still shown. */
  async function readPhoto(id: string): Promise<string> {
    const reply = await request({ kind: "cloudPhoto", id }).catch(() => null);
    const { base64 } = cloudPhotoReply.parse(reply);
    return base64 && `data:image/webp;base64,${base64}`;
  }

  /** Runs a change with the buttons locked. True once it is done. */
  async function change(
    run: () => Promise<void>,
    errorOf: (reason: unknown) => ProfileError = () => "updateFailed",
  ): Promise<boolean> {
    set(({ changes }) => ({ changes: changes + 1, error: null }));
    const error = await run().then(() => null, errorOf);
    set(({ changes }) => ({ changes: changes - 1, ...(error && { error }) }));
    return error === null;
  }

  /** The same for a change in several steps. Some may be done when it fails, so the contact is read again. */
  const changeInSteps = (run: () => Promise<void>, error: ProfileError) =>
    change(
      () =>
        run().catch(async (reason) => {
          await load().catch(() => {});
          throw reason;
        }),
      () => error,
    );

  /** Makes one change, and shows what has become of the contact. */
  const changeOnce = (run: () => Promise<unknown>): Promise<boolean> =>
    change(async () => {
      await run();
      await load();
    }, changeError);

  const mutate = (input: CommsRequest): Promise<boolean> => changeOnce(() => request(input));

  /** Gives the linked contact another address, number or detail. */
  function add({ kind, label, displayValue: value }: NewDetail): Promise<boolean> {
    const { cloudId, cloud } = now();
    return changeOnce(() =>
      isPointKind(kind)
        ? addPoint(request, cloudId, { kind, value, labels: label ? [label] : [] }, cloud?.points)
        : addDetail(request, cloudId, { kind, label, displayValue: value }, cloud?.details),
    );
  }

  /** The value of a contact point can't be changed: another takes its place. */
  async function replace(item: CloudContactPoint, typed: string, labels: string[]): Promise<boolean> {
    const { cloudId, cloud } = now();
    const { kind } = item;
    const value = typed.trim();
    if (!cloudId || !value || !isPointKind(kind)) return false;
    const run = async () => {
      await replacePoint(request, cloudId, item, { kind, value, labels }, cloud?.points);
      await load();
    };
    return changeInSteps(run, "replaceFailed");
  }

  const look = (id: string) =>
    takeNewest(newest, readCloudPerson(request, id), (reviewed) => set({ reviewed }));

  /** Shows the details of a contact that may be the person. */
  function reviewMatch(id: string): void {
    set({ createdId: "" });
    look(id).catch(() => set({ error: "partial" }));
  }

  async function readHandles(): Promise<string[]> {
    const { conversations } = personReply.parse(await request({ kind: "person", id: personId }));
    return conversations.flatMap(({ chat_id, items }) => [
      chat_id.replace(/^.*:/, ""),
      ...items.map(({ sender }) => sender),
    ]);
  }

  /** Creates a contact of the person's name. Nothing links the two yet. */
  const createContact = () =>
    changeInSteps(async () => {
      if (!createdBefore) set({ handles: await readHandles() });
      createdBefore ||= (await createOnce(request, { name, purpose: personId, namesakes })).id;
      if (!createdBefore) return;
      set({ createdId: createdBefore });
      await look(createdBefore);
    }, "updateFailed");

  /** Gives the contact that was created here an address of the person. */
  async function addIdentity({ kind, value }: LocalIdentity): Promise<void> {
    const { createdId, reviewed } = now();
    if (!createdId || createdId !== reviewed?.id || !isPointKind(kind)) return;
    await change(async () => {
      // Also when only the answer was lost: the user must see that the address is there.
      await addPoint(request, createdId, { kind, value }, reviewed.points).finally(() => look(createdId));
    });
  }

  return {
    load,
    changeInSteps,
    mutate,
    add,
    replace,
    reviewMatch,
    createContact,
    addIdentity,
    drop: newest.drop,
  };
}
