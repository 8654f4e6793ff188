import type { DataFunctions, FunctionName } from '@halcyr/shared/dataService';
import { z } from 'zod';
import type { ConnectionList, Conversation, Id, Membership, User } from '../documents.ts';
import type { Store } from '../store.ts';
import type { Switches } from '../switches.ts';

/** A refusal on purpose. The code, if any, travels as the error's data. */
export class Refused extends Error {
  constructor(
    message: string,
    readonly code?: string
  ) {
    super(message);
  }
}

/** Who calls, and what the function works on. */
export interface Call {
  user: User;
  store: Store;
  switches: Switches;
  now: number;
}

export interface DataFunction<Kind = 'query' | 'mutation' | 'action', Args = never, Answer = unknown> {
  kind: Kind;
  /** Checks the arguments first, which come from outside. */
  run(call: Call, args: unknown): Answer;
  /** Never set: it only carries the type of the arguments. */
  takes?: (args: Args) => void;
}

/** The function of that name, as the application expects it. */
type Expected<Signature> = Signature extends { kind: infer Kind; args: infer Args; answer: infer Answer }
  ? DataFunction<Kind, Args, [Answer] extends [null] ? void : Answer>
  : never;

export type Expectations = { [Name in FunctionName]: Expected<DataFunctions[Name]> };

const define =
  <Kind extends DataFunction['kind']>(kind: Kind) =>
  <Shape extends z.ZodRawShape, Answer>(
    shape: Shape,
    run: (call: Call, args: z.output<z.ZodObject<Shape>>) => Answer
  ): DataFunction<Kind, z.input<z.ZodObject<Shape>>, Answer> => {
    const schema = z.object(shape);
    return { kind, run: (call, args) => run(call, schema.parse(args ?? {})) };
  };

export const query = define('query');
export const mutation = define('mutation');
export const action = define('action');

export function membershipOf(call: Call, organizationId: Id): Membership | null {
  const [membership] = call.store.list(
    'memberships',
    (row) => row.userId === call.user._id && row.organizationId === organizationId
  );
  return membership ?? null;
}

export function requireMember(call: Call, organizationId: Id): void {
  if (!membershipOf(call, organizationId))
    throw new Refused('You are not a member of this organization.', 'FORBIDDEN');
}

export function requireAdmin(call: Call, organizationId: Id): void {
  if (membershipOf(call, organizationId)?.role !== 'org:admin')
    throw new Refused('Only administrators of this organization may do this.', 'FORBIDDEN');
}

/** The environment, which belongs to an organization of the caller's. */
export function requireEnvironment(call: Call, id: Id): ConnectionList {
  const environment = call.store.get('connectionLists', id) ?? notFound('environment');
  requireMember(call, environment.organizationId);
  return environment;
}

/** The conversation, unless it is missing or another user's. */
export function visibleConversation(call: Call, id: Id): Conversation | null {
  const conversation = call.store.get('conversations', id);
  const denied = call.switches.denied.get(id);
  if (denied) throw new Refused('This conversation is not yours.', denied);
  const isVisible =
    denied !== null &&
    conversation?.userId === call.user._id &&
    membershipOf(call, conversation.organizationId) !== null;
  return isVisible ? conversation : null;
}

export function requireConversation(call: Call, id: Id): Conversation {
  return visibleConversation(call, id) ?? notFound('conversation');
}

export function notFound(what: string): never {
  throw new Refused(`There is no such ${what}.`, 'NOT_FOUND');
}

/** The trimmed name; a blank one is refused. */
export function requireName(name: string): string {
  return name.trim() || refuse('A name is required.');
}

export function refuse(message: string): never {
  throw new Refused(message);
}
