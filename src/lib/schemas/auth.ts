import * as z from 'zod';

const optionalText = z.string().nullable();

const brokerMeOrgSchema = z.object({
  /** The sign-in service's id; the data service has one of its own. */
  id: z.string().min(1),
  name: z.string(),
  slug: optionalText,
  imageUrl: optionalText,
  role: z.string().min(1),
  isActive: z.boolean()
});

/** Who is signed in, as the web site tells it. */
export const brokerMeSchema = z.object({
  user: z.object({
    id: z.string().min(1),
    email: z.string().optional(),
    firstName: optionalText,
    lastName: optionalText,
    fullName: optionalText,
    imageUrl: optionalText
  }),
  organizations: z.array(brokerMeOrgSchema),
  activeOrganization: brokerMeOrgSchema.nullable()
});

export const brokerTokenSchema = z.object({
  token: z.string().min(1),
  /** Seconds since the epoch. */
  exp: z.number().positive()
});

/** The answer of `/api/auth/jwt`. */
export const authJwtResponseSchema = z.union([
  z.object({ ok: z.literal(true), token: z.string().min(1) }),
  z.object({ ok: z.literal(false), error: z.string().optional() })
]);

export const switchOrgRequestBodySchema = z.object({ orgId: z.string().min(1) });

export type BrokerMe = z.infer<typeof brokerMeSchema>;
export type BrokerMeOrg = z.infer<typeof brokerMeOrgSchema>;
export type BrokerToken = z.infer<typeof brokerTokenSchema>;

/** What the window knows about its user. */
export interface AuthSnapshot {
  signedIn: boolean;
  me: BrokerMe | null;
  /** The web site knows the user, who can't come in before some organization has them. */
  needsOrganization?: boolean;
}

export type SwitchOrgResult = { ok: true } | { ok: false; error: string; status?: number };
