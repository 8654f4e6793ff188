import type { BrokerMe } from '$lib/schemas/auth';
import type { RequestAuth } from '$lib/server/session';

declare global {
  namespace App {
    interface Locals {
      /** Absent for requests that no page or endpoint answers. */
      auth?: RequestAuth;
      convexToken?: string;
      me?: BrokerMe;
    }
  }
}

export {};
