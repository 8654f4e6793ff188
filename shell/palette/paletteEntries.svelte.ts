import ArrowLeft from '@lucide/svelte/icons/arrow-left';
import Building2 from '@lucide/svelte/icons/building-2';
import MessageSquare from '@lucide/svelte/icons/message-square';
import MessageSquarePlus from '@lucide/svelte/icons/message-square-plus';
import Plus from '@lucide/svelte/icons/plus';
import Share2 from '@lucide/svelte/icons/share-2';
import Star from '@lucide/svelte/icons/star';
import SunMoon from '@lucide/svelte/icons/sun-moon';
import { CONVERSATIONS_LISTED, type ConnectionList, type ListedShare } from '@halcyr/shared/dataService';
import { mode } from 'mode-watcher';
import type { Component } from 'svelte';
import { auth } from '$lib/auth/auth';
import { switchActiveOrg } from '$lib/auth/switchOrg';
import { useConnectionCapabilities } from '$lib/connections/capabilities';
import {
  computeConnectionTypesByList,
  computeEnvironmentPresence,
  CONNECTING_PRESENCE,
  type EnvironmentPresence
} from '$lib/connections/environmentPresence';
import { useConnectionStatuses } from '$lib/connections/status';
import { getUserContext } from '$lib/contexts/user';
import { conversationTitle } from '$lib/data/conversationTitle';
import * as subscriptions from '$lib/data/convex/frontend/connectionListSubscriptions';
import * as connectionLists from '$lib/data/convex/frontend/connectionLists';
import * as connections from '$lib/data/convex/frontend/connections';
import { listSavedByMe, listSharedWithMe } from '$lib/data/convex/frontend/conversationMessageShares';
import * as conversations from '$lib/data/convex/frontend/conversations';
import { getConvexClientContext } from '$lib/data/convex/frontend/setup';
import { selectFollowedEnvironments } from '$lib/data/environmentConnections';
import { orgLookupQuery } from '$lib/data/orgLookup';
import { shareDisplayTitle } from '$lib/data/shareTitle';
import { chatStore } from '$lib/stores/chatStore';
import { themes } from '$lib/user/themes';
import { m } from '$messages';
import { NAV_AREAS } from '../areas';
import { formatShortcut } from '../shortcuts';
import type { PaletteView } from './commandPalette.svelte';
import type { Findable } from './matching';

/** One line of the palette; the first of its texts is its name. */
export interface PaletteEntry extends Findable {
  /** Unique in the whole palette. */
  id: string;
  icon?: Component<{ class?: string }>;
  imageUrl?: string;
  presence?: EnvironmentPresence;
  detail?: string;
  hint?: string;
  shortcut?: string;
  isChosen?: boolean;
  disabled?: boolean;
  run(): unknown;
}

export interface PaletteGroup {
  heading: string;
  entries: PaletteEntry[];
}

export interface PaletteActions {
  isOpen(): boolean;
  view(): PaletteView;
  /** Leads on to another view, with an empty search. */
  show(view: PaletteView): void;
  back(): void;
  close(): void;
  openPage(href: string): Promise<unknown>;
}

/** Everything that the palette offers. It asks for nothing before it has been opened once. */
export function usePaletteEntries({ isOpen, view, show, back, close, openPage }: PaletteActions) {
  const client = getConvexClientContext();
  const user = getUserContext();
  const chat = chatStore.getChatState();
  const capabilities = useConnectionCapabilities();
  const health = useConnectionStatuses();

  let hasOpened = $state(false);
  let hasOpenedPicker = $state(false);
  let isBusy = $state(false);
  let createError = $state('');
  $effect(() => {
    if (isOpen()) hasOpened = true;
    if (view() === 'pickEnv') hasOpenedPicker = true;
  });

  const ids = orgLookupQuery();
  const canFetch = () => hasOpened && Boolean(auth.user);
  const organizationIds = () => (canFetch() ? (ids.data ?? undefined) : undefined);
  const organizationId = () => organizationIds()?.organizationId;
  const conversationRows = conversations.listQuery(canFetch);
  const followed = subscriptions.listQuery(canFetch);
  const environmentRows = connectionLists.listQuery(organizationIds);
  const saved = listSavedByMe(organizationId);
  const sharedWithMe = listSharedWithMe(organizationId);
  const connectionRows = connections.listQuery(() => (hasOpenedPicker ? organizationIds() : undefined));

  const environments = $derived(selectFollowedEnvironments(environmentRows.data, followed.data));
  const environmentNames = $derived(
    Object.fromEntries((environmentRows.data ?? []).map(({ _id, name }) => [_id, name]))
  );
  const connectionTypes = $derived(computeConnectionTypesByList(environments, connectionRows.data ?? []));
  const presence = $derived(
    computeEnvironmentPresence(environments, connectionRows.data ?? [], health.statuses)
  );
  const unavailableReason = ({ _id }: ConnectionList): string | null =>
    capabilities.missingReasonForConnections([...(connectionTypes.get(_id) ?? [])]);

  function navigate(href: string): void {
    close();
    void openPage(href);
  }

  const runAction = (action: () => unknown) => () => {
    close();
    action();
  };

  function toggleTheme(): void {
    user?.updateTheme(mode.current === 'dark' ? 'light' : 'dark');
  }

  async function createConversation(environment: ConnectionList): Promise<void> {
    const model = chat.availableModel;
    if (isBusy || !model || unavailableReason(environment)) return;
    isBusy = true;
    createError = '';
    const { pathname } = location;
    try {
      const id = await conversations.create(client, { connectionListId: environment._id, model });
      // Over a slow line this takes a while, and whoever has gone to another page meanwhile may be writing there.
      if (location.pathname !== pathname) return;
      close();
      await openPage(`/chat/${id}`);
    } catch (error) {
      console.error('[command-palette] failed to create conversation', error);
      createError = m.command_create_failed();
    } finally {
      isBusy = false;
    }
  }

  function startCreate(): void {
    if (environments.length === 1) void createConversation(environments[0]);
    else show('pickEnv');
  }

  const insight =
    (scope: 'saved' | 'shared', icon: PaletteEntry['icon']) =>
    (share: ListedShare): PaletteEntry => {
      const title = shareDisplayTitle(share);
      const sender = scope === 'shared' ? share.sharedByName : '';
      return {
        id: `${scope}:${share._id}`,
        icon,
        texts: sender ? [title, sender] : [title],
        ...(sender && { detail: sender }),
        run: () => navigate(`/shared/${share._id}?scope=${scope}`)
      };
    };

  const conversationEntries = $derived(
    (conversationRows.data ?? []).flatMap((row): PaletteEntry | [] => {
      const environment = environmentNames[row.connectionListId];
      // The user's conversations come from all organizations together.
      if (environment === undefined) return [];
      return {
        id: row._id,
        icon: MessageSquare,
        texts: [conversationTitle(row), environment],
        detail: environment,
        run: () => navigate(`/chat/${row._id}`)
      };
    })
  );
  const savedEntries = $derived((saved.data ?? []).map(insight('saved', Star)));
  const sharedEntries = $derived((sharedWithMe.data ?? []).map(insight('shared', Share2)));

  const root = $derived<PaletteGroup[]>([
    {
      heading: m.command_group_conversations(),
      entries: [
        { id: 'new', icon: MessageSquarePlus, texts: [m.command_new_conversation()], run: startCreate },
        ...conversationEntries
      ]
    },
    { heading: m.command_group_saved(), entries: savedEntries },
    { heading: m.shared_with_me(), entries: sharedEntries },
    {
      heading: m.command_group_navigation(),
      entries: NAV_AREAS.filter(({ adminOnly }) => !adminOnly || auth.isOrgAdmin).map(
        ({ id, icon, label, href }) => ({
          id: `area:${id}`,
          icon,
          texts: [label()],
          run: () => navigate(href)
        })
      )
    },
    {
      heading: m.org_organizations(),
      entries: auth.organizations
        .filter(({ id }) => id !== auth.organization?.id)
        .map(({ id, name, imageUrl }) => ({
          id: `organization:${id}`,
          icon: Building2,
          ...(imageUrl && { imageUrl }),
          texts: [name],
          run: runAction(() => switchActiveOrg(id))
        }))
    },
    {
      heading: m.command_group_theme(),
      entries: [
        {
          id: 'theme',
          icon: SunMoon,
          texts: [m.command_toggle_theme()],
          shortcut: formatShortcut(['shift', 'mod'], 'L'),
          run: runAction(toggleTheme)
        },
        ...themes.map(({ code, icon, label }) => ({
          id: `theme:${code}`,
          icon,
          texts: [label()],
          isChosen: user?.theme === code,
          run: runAction(() => user?.updateTheme(code))
        }))
      ]
    }
  ]);

  const environmentEntries = $derived(
    environments.map((environment): PaletteEntry => {
      const { _id, name } = environment;
      const reason = unavailableReason(environment);
      return {
        id: _id,
        presence: presence.get(_id) ?? CONNECTING_PRESENCE,
        texts: [name],
        ...(reason && { detail: reason }),
        hint: reason ?? m.command_new_conversation_in({ name }),
        disabled: reason !== null || !chat.availableModel,
        run: () => createConversation(environment)
      };
    })
  );

  const picker = $derived<PaletteGroup[]>([
    {
      heading: m.command_group_new_conversation(),
      entries: [
        { id: 'back', icon: ArrowLeft, texts: [m.command_back()], run: back },
        ...(environments.length > 0
          ? environmentEntries
          : [{ id: 'none', texts: [m.command_no_environments()], disabled: true, run: () => {} }]),
        { id: 'add', icon: Plus, texts: [m.nav_add_environment()], run: () => navigate('/environments') }
      ]
    }
  ]);

  return {
    get root() {
      return root;
    },
    get picker() {
      return picker;
    },
    get createError() {
      return createError;
    },
    /** There may be older conversations, which are not found here. */
    get isCut() {
      return (conversationRows.data?.length ?? 0) >= CONVERSATIONS_LISTED;
    },
    /** Why no conversation can be begun; null when one can. */
    get modelReason() {
      return chat.availableModel ? null : chat.modelAccessReason;
    },
    forgetError: () => void (createError = ''),
    toggleTheme
  };
}
