import type { Hono } from "hono";

import type { PushEvent, PushMessage } from "#gateway/protocol/pushMessage.ts";
import type { Account, Accounts } from "#localservice/accounts.ts";
import type { Answers } from "#localservice/answer.ts";
import type { Audience } from "#localservice/audience.ts";
import type { Documents, ServedDocument } from "#localservice/documents.ts";
import type { Explanations } from "#localservice/explanations.ts";
import type { Faults } from "#localservice/faults.ts";
import type { GatewayTokens } from "#localservice/gatewayToken.ts";
import type { SettingsOfHosts } from "#localservice/hostSettings.ts";
import type { Ingest } from "#localservice/ingest.ts";
import type { Relay } from "#localservice/linkmic/relay.ts";
import type { RoomLines } from "#localservice/linkmic/roomLines.ts";
import type { Live, Lives } from "#localservice/lives.ts";
import type { Permissions } from "#localservice/permissions.ts";
import type { PushHub } from "#localservice/pushHub.ts";
import type { Seals } from "#localservice/seals.ts";
import type { ObjectStorage } from "#localservice/sites/storage.ts";

/**
 * One matter that the service knows about, whole: its documents, its answers, and what the control page can
 * make happen. Each file of `subjects/` holds one as its default export and is found there by itself; it also
 * adds itself to `Subjects`, so that tests may call its switches by their types.
 */
export interface Subject<Switches extends SwitchTable = SwitchTable> {
  /** Above its buttons on the control page. */
  title: string;
  /** Configuration documents by name, until another text is published. */
  documents?: Record<string, ServedDocument>;
  /** Rights and switches that hosts have from the start. All others are off until the control page gives them. */
  permissions?: readonly string[];
  /** Called once at the service's start; the subject keeps its state in here. */
  open?(service: Service): OpenedSubject<Switches>;
}

export interface OpenedSubject<Switches extends SwitchTable = SwitchTable> {
  /** To calls of the gateway. */
  answers?: Answers;
  /** What tests and buttons make happen, by name. */
  switches?: Switches;
  buttons?: readonly Button<NoInfer<Switches>>[];
  /** Paths on the host of an address, before what the service answers there anyway. */
  sites?: readonly (readonly [address: string, site: Hono])[];
}

export type SwitchTable = Record<string, (argument: never) => unknown>;

/** The button on the control page that calls a switch, after fields for its argument. */
export type Button<Switches extends SwitchTable> = {
  [Name in keyof Switches & string]: {
    text: string;
    switch: Name;
    /** Sent as they are; fields are for the rest of the argument. */
    with?: Partial<Parameters<Switches[Name]>[0]>;
    fields?: { [Key in keyof NonNullable<Parameters<Switches[Name]>[0]>]?: Field };
  };
}[keyof Switches & string];

export interface Field {
  label: string;
  /** Text when absent; "live" is a choice among the hosts' lives, newest first. */
  type?: "number" | "checkbox" | "password" | "json" | "live";
  /** What may be chosen, as values or as texts by value. */
  options?: readonly string[] | Record<string, string>;
  value?: string | number | boolean;
  required?: boolean;
}

/** What subjects are handed. */
export interface Service {
  /** Of the service's state; see `SavedState`. */
  folder: string;
  accounts: Accounts;
  audience: Audience;
  documents: Documents;
  explanations: Explanations;
  faults: Faults;
  flood: { callsPerSecond: number };
  hostSettings: SettingsOfHosts;
  ingest: Ingest;
  lives: Lives;
  permissions: Permissions;
  push: PushHub;
  /** Between programs that cannot reach each other. */
  relay: Relay;
  /** The programs that can be called, and who is in a call with whom. */
  rooms: RoomLines;
  seals: Seals;
  storage: ObjectStorage;
  tokens: GatewayTokens;
  /** The account of that name, or an error for whoever pressed the button. */
  account(name: string): Account;
  live(id: string): Live;
  /** On somebody else's word than the program's own, which hears of it. */
  endLive(live: Live): void;
  /** A push message to who follows the live; the number of clients that got it. */
  tell(liveId: string, message: PushMessage, event?: PushEvent): number;
}

/** Checks a subject's parts against each other. */
export function subject<Switches extends SwitchTable>(parts: Subject<Switches>): Subject<Switches> {
  return parts;
}

/** Each subject's type, by its file's name. */
export interface Subjects {}

type SwitchesOf<One> = One extends Subject<infer Switches> ? Switches : never;
type All<Union> = (Union extends unknown ? (each: Union) => void : never) extends (
  each: infer Each,
) => void
  ? Each
  : never;
/** The switches of all subjects. */
export type SubjectSwitches = All<SwitchesOf<Subjects[keyof Subjects]>>;
