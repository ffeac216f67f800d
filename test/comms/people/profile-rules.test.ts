import { cloudPersonReply } from "@renderer/comms/people/cloud-person";
import { activityDay, feedsReply, personFeed } from "@renderer/comms/people/person";
import {
  channelLanes,
  contactGroups,
  filterChoices,
  hasCoverageGap,
} from "@renderer/comms/people/profile-rules";
import { expect, test } from "vitest";

test.each([
  ["gmail:work", true],
  ["gmail:home", false],
  ["messages:local", false],
  ["whatsapp:local", true],
  ["calls:apple", false],
  ["voice_memos:local", true],
])("a failed %s leaves a gap in this history: %s", (source, expected) => {
  const { items: feeds } = feedsReply.parse({
    items: [{ channel: "email", account: "work" }, { channel: "whatsapp" }],
  });
  const days = [activityDay.parse({ date: "2026-12-24", channels: { voice_memo: 1, phone: 0 } })];
  const gap = (error: boolean) =>
    hasCoverageGap({ coverage: [{ source, error }], days, confirmed_total: 0, suggested_total: 0 }, feeds);
  expect([gap(true), gap(false)]).toEqual([expected, false]);
});

test("an hour is as strong as it is busy, next to the busiest of its channel", () => {
  const lanes = channelLanes(
    activityDay.parse({
      confirmed_channels: { email: 15 },
      confirmed_channel_hours: { email: { "08": 3, "09": 12, "23": 6 }, sms: { "00": 0 } },
    }),
  );
  const strengths = lanes.map(({ hours }) => [0, 8, 9, 23].map((hour) => hours[hour]?.strength));
  expect(strengths).toEqual([
    [0.1, 0.3, 1, 0.5],
    [0.1, 0.1, 0.1, 0.1],
  ]);
  expect(lanes.map(({ channel, count }) => [channel, count])).toEqual([
    ["email", 15],
    ["sms", 0],
  ]);
});

test("the chosen filter stays a choice while nothing is loaded", () => {
  const feed = personFeed.parse({ id: "f1", channel: "email" });
  const loaded = { items: [feed], cursor: "" };
  expect(filterChoices({ feeds: loaded, channel: "email", feed: feed })).toEqual({
    channels: ["email"],
    feeds: [feed],
  });
  expect(filterChoices({ feeds: { items: [], cursor: "" }, channel: "sms", feed: feed })).toEqual({
    channels: ["sms"],
    feeds: [feed],
  });
});

test("details and unusual addresses go under the other details, and whatever is malformed reads as empty", () => {
  const points = [
    { id: "1", kind: "impp", value: "x:ada" },
    { id: "2", kind: "email", labels: [7, "work"] },
    null,
  ];
  const { data } = cloudPersonReply.parse({ data: { points, details: [{ id: "3", kind: "birthday" }] } });
  const groups = contactGroups(data);
  expect(groups.map(({ name, fields }) => [name, fields.map(({ id }) => id)])).toEqual([
    ["emails", ["2"]],
    ["otherDetails", ["1", "", "3"]],
  ]);
  expect(groups[0]?.fields[0]).toMatchObject({ value: "", labels: ["work"] });
});
