import type {
  GatewayCallName,
  GatewayData,
  GatewayRequest,
} from "#gateway/protocol/gatewayCalls.ts";
import type { RetText } from "#gateway/protocol/ret.ts";
import type { Account } from "#localservice/accounts.ts";

/** Thrown by an answer that refuses: `CODE::message`, and the client shows the message. */
export class Refusal extends Error {
  readonly ret: string;

  constructor(ret: (typeof RetText)[keyof typeof RetText] | `FAIL_BIZ_${string}::${string}`) {
    super(ret);
    this.ret = ret;
  }
}

type Data<Name extends GatewayCallName> =
  unknown extends GatewayData<Name> ? NonNullable<unknown> : GatewayData<Name>;

export type Answer<Name extends GatewayCallName> =
  | Data<Name>
  | ((
      data: GatewayRequest<Name>,
      /** Who calls; only open calls come without. */
      account: Account,
    ) => Data<Name> | Promise<Data<Name>>);

/** The answers to gateway calls by the calls' names: data, or a function where it depends on something. */
export type Answers = { [Name in GatewayCallName]?: Answer<Name> };
