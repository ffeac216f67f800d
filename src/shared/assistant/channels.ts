/*
 * Declares the assistant's channels in two groups, one for the conversation and one for navigation
 * and speech. Arguments come with a schema that can check them at runtime, while replies and event
 * payloads are given as types only. Apart from setup and damagedFile, the conversation's requests
 * answer with a whole snapshot, the same type that the change event carries, so a page can take in
 * both the same way.
 */
import { event, request } from "@shared/ipc/declare";
import { z } from "zod";
import { type CopilotSendInput, type CopilotSetup, type CopilotSnapshot, isCopilotSend } from "./copilot";
import { type CopilotAudio, validCopilotAudio } from "./copilot-audio";
import {
  NAVIGATION_OUTCOMES,
  type NavigationAssessment,
  type NavigationCandidate,
  type NavigationDecision,
  type NavigationRequest,
  type NavigationStatus,
  validNavigationId,
  validNavigationRequest,
} from "./copilot-navigation";

/**
 * The type argument only tells the compiler what passes. The guard does the checking, so the two
 * must describe the same shape.
 */
const sendInput = z.custom<CopilotSendInput>(isCopilotSend, "Invalid copilot input");
const preference = z.string("Invalid preference");
const memoryId = z.string("Invalid memory id").max(100, "Invalid memory id");

export const copilotChannels = {
  get: request("copilot:get").returns<CopilotSnapshot>(),
  setup: request("copilot:setup").returns<CopilotSetup>(),
  send: request("copilot:send", sendInput).returns<CopilotSnapshot>(),
  stop: request("copilot:stop").returns<CopilotSnapshot>(),
  remember: request("copilot:remember", preference).returns<CopilotSnapshot>(),
  forget: request("copilot:forget", memoryId).returns<CopilotSnapshot>(),
  clear: request("copilot:clear").returns<CopilotSnapshot>(),
  /** The path of a conversation that can't be read. Until it is mended or set aside, nothing new is kept. */
  damagedFile: request("copilot:damaged-file").returns<string | null>(),
  setAside: request("copilot:set-aside").returns<CopilotSnapshot>(),
  onChanged: event("copilot:changed").carries<CopilotSnapshot>(),
};

const navigationRequest = z.custom<NavigationRequest>(validNavigationRequest, "Invalid navigation request");
const navigationRequestId = z.custom<string>(validNavigationId, "Invalid navigation request");
/**
 * Tokens share the pattern of request ids: 1 to 120 ASCII letters, digits, underscores or hyphens.
 * The separate schemas differ only in the message of a failure.
 */
const permitToken = z.custom<string>(validNavigationId, "Invalid navigation token");
const finishedToken = z.custom<string>(validNavigationId, "Invalid navigation outcome");
const navigationOutcome = z.enum(NAVIGATION_OUTCOMES, "Invalid navigation outcome");
const audio = z.custom<CopilotAudio>(validCopilotAudio, "Invalid audio");

/**
 * A token ties the steps together: the decision from resolve may hold choices with a token each,
 * commit takes one token and answers with a candidate or null, and finish takes a token with one
 * of the three outcomes.
 */
export const copilotNavigationChannels = {
  status: request("copilot-navigation:status").returns<NavigationStatus>(),
  resolve: request("copilot-navigation:resolve", navigationRequest).returns<NavigationDecision>(),
  commit: request("copilot-navigation:commit", permitToken).returns<NavigationCandidate | null>(),
  finish: request("copilot-navigation:finish", finishedToken, navigationOutcome).returns<void>(),
  /** Withdraws a request, or a transcription of that id. */
  cancel: request("copilot-navigation:cancel", navigationRequestId).returns<void>(),
  transcribe: request("copilot-navigation:transcribe", audio).returns<{ text: string }>(),
  onAssessment: event("copilot-navigation:assessment").carries<NavigationAssessment>(),
};
