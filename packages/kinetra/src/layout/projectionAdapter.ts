import {
  cancelFrame,
  copyBoxInto,
  createBox,
  HTMLProjectionNode,
  toEngineTransition,
  visualElementStore,
  type LayoutUpdateData,
  type Measurements,
  type NodeGroup,
  type Phase,
  type ProjectionNode,
  type ProjectionNodeOptions,
  type VisualElement
} from '../engine';
import type { AnimationOptions, Box, LayoutAnimation, MotionStyle, Rect } from '../types';
import { createMotionVisualElement } from '../utils/visualElement';
import { boxFromRect, near, rectFromBox, rectsMatch, sameSize, toRect } from './rects';

type RectListener = (rect: Rect) => void;

export interface ProjectionOptions {
  layout?: LayoutAnimation;
  layoutId?: string;
  layoutScroll?: boolean;
  transition?: AnimationOptions;
  style?: string | MotionStyle | null;
}

export interface ProjectionAdapterSettings {
  /** That of the nearest enclosing motion element. */
  parent?: MotionDomProjectionAdapter | null;
  group?: NodeGroup;
  /** The transform that the author gave the element. */
  getBaseTransform?: () => string;
  visualElement?: VisualElement;
}

const animationTypes = new Set<unknown>(['position', 'x', 'y', 'size', 'both', 'preserve-aspect']);

export const animationTypeForLayout = (
  layout: unknown
): NonNullable<ProjectionNodeOptions['animationType']> =>
  animationTypes.has(layout) ? (layout as 'both') : 'both';

const cloneBox = (box: Box): Box => ({ x: { ...box.x }, y: { ...box.y } });

export const cloneMeasurements = (measurements: Measurements | undefined): Measurements | undefined =>
  measurements && {
    ...measurements,
    measuredBox: cloneBox(measurements.measuredBox),
    layoutBox: cloneBox(measurements.layoutBox),
    latestValues: { ...measurements.latestValues }
  };

export const measurementsFromRect = (rect: Rect, base: Measurements | undefined): Measurements => ({
  animationId: base?.animationId ?? 0,
  measuredBox: boxFromRect(rect),
  layoutBox: boxFromRect(rect),
  latestValues: { ...base?.latestValues },
  source: base?.source ?? 0
});

function shiftBox({ x, y }: Box, dx: number, dy: number) {
  x.min += dx;
  x.max += dx;
  y.min += dy;
  y.max += dy;
}

const projects = ({ options }: ProjectionNode) => Boolean(options.layout || options.layoutId);

/**
 * The only way from a motion element to the engine's layout animation. The framework gives no notice before it changes
 * the page, so what was there before comes from here: from a snapshot that the caller took in time, or from the cache.
 *
 * The engine's node is made when a layout animation of this element or of one inside it first needs it. Most elements
 * never do, and thousands of letters mustn't each be measured.
 */
export class MotionDomProjectionAdapter {
  static readonly adapters = new WeakMap<ProjectionNode, MotionDomProjectionAdapter>();
  /** A node group doesn't tell who is in it. */
  static readonly groupMembers = new WeakMap<NodeGroup, Set<MotionDomProjectionAdapter>>();

  readonly visualElement: VisualElement;
  element: HTMLElement | null = null;
  layout: LayoutAnimation | undefined;
  layoutId: string | undefined;
  transition: AnimationOptions | undefined;
  /** How the element lay when it was last committed. */
  lastLayout: Measurements | undefined;
  /** The most recent reading, moved along with the ancestors that it follows. */
  latestLayoutBox: Box | undefined;
  /** Where the element's parent lay at the last reading. */
  surroundings: Rect | null = null;
  /** Before and after the last pass that measured this element; in a group only. */
  lastUpdate: { previous: Rect; next: Rect } | null = null;

  readonly group: NodeGroup | undefined;
  private readonly parent: MotionDomProjectionAdapter | null;
  private readonly getBaseTransform: (() => string) | undefined;
  private readonly ownsVisualElement: boolean;
  private readonly measureListeners = new Set<RectListener>();
  private readonly commitListeners = new Set<RectListener>();
  private node: ProjectionNode | undefined;
  private layoutScroll: boolean | undefined;
  private isGroupMember = false;
  private refreshRafId: number | null = null;

  constructor({ parent, group, getBaseTransform, visualElement }: ProjectionAdapterSettings = {}) {
    this.parent = parent ?? null;
    this.group = group;
    this.getBaseTransform = getBaseTransform;
    this.ownsVisualElement = !visualElement;
    this.visualElement =
      visualElement ??
      createMotionVisualElement({ props: {}, parent: parent?.visualElement, seedLatestValues: false });
  }

  /** The engine's node; its ancestors are made before it. */
  get projection(): ProjectionNode {
    if (!this.node) {
      this.node = new HTMLProjectionNode(this.visualElement.latestValues, this.parent?.projection);
      this.visualElement.projection = this.node;
      this.applyNodeOptions();
      if (this.element) this.mountNode(this.element);
    }
    return this.node;
  }

  private get isProjecting(): boolean {
    return this.element !== null && Boolean(this.layout || this.layoutId);
  }

  updateOptions({ layout, layoutId, layoutScroll, transition, style }: ProjectionOptions): void {
    const projected = this.isProjecting;
    Object.assign(this, { layout, layoutId, layoutScroll, transition });
    if (this.ownsVisualElement) this.visualElement.update({ transition, style }, null);
    if (this.node) this.applyNodeOptions();
    if (this.element && !projected && this.isProjecting) {
      // The engine looks only once, at the mount, whether a node has a layout to animate.
      this.node?.unmount();
      this.mountNode(this.element);
      this.seedLayout();
    }
    this.syncGroupMembership();
  }

  private applyNodeOptions() {
    this.projection.setOptions({
      layout: this.layout,
      layoutId: this.layoutId,
      layoutScroll: this.layoutScroll,
      animationType: animationTypeForLayout(this.layout),
      transition: toEngineTransition(this.transition),
      visualElement: this.visualElement
    });
  }

  mount(element: HTMLElement): void {
    if (this.element === element) return;
    if (this.element) this.unmount();
    this.element = element;
    if (this.visualElement.current !== element) this.visualElement.mount(element);
    if (this.node || this.isProjecting) this.mountNode(element);
    // What only glides when its own layout changes is measured by whoever watches that.
    if (this.layoutId) this.seedLayout();
    this.syncGroupMembership();
  }

  private mountNode(element: HTMLElement) {
    const node = this.projection;
    if (MotionDomProjectionAdapter.adapters.has(node) && node.instance) return;
    MotionDomProjectionAdapter.adapters.set(node, this);
    node.mount(element);
    node.addEventListener('measure', (box: Box) => this.rememberLayoutBox(box));
    if (this.group) node.addEventListener('didUpdate', (update: LayoutUpdateData) => this.noteUpdate(update));
  }

  private noteUpdate({ layout, snapshot }: LayoutUpdateData) {
    this.lastLayout = cloneMeasurements(this.projection.layout);
    const next = rectFromBox(layout);
    this.lastUpdate = { previous: rectFromBox(snapshot.layoutBox), next };
    this.shiftFollowingDescendants(
      layout.x.min - snapshot.layoutBox.x.min,
      layout.y.min - snapshot.layoutBox.y.min
    );
    for (const listener of [...this.commitListeners]) listener(next);
  }

  unmount(): void {
    const { element, node } = this;
    if (!element) return;
    node?.scheduleCheckAfterUnmount();
    if (this.isGroupMember) {
      const { root } = this.projection;
      root?.startUpdate();
      // The others glide into the place that this one leaves.
      if (this.seedCachedSnapshotsForGroup() > 0) root?.didUpdate();
    }
    this.leaveGroup();
    this.latestLayoutBox = undefined;
    this.lastUpdate = null;
    if (this.visualElement.current) this.visualElement.unmount();
    visualElementStore.delete(element);
    if (node) this.forgetNode(node);
    this.cancelRefresh();
    this.element = null;
    this.lastLayout = undefined;
  }

  private forgetNode(node: ProjectionNode) {
    MotionDomProjectionAdapter.adapters.delete(node);
    const { sharedNodes } = node.root ?? {};
    const { layoutId = '' } = node.options;
    // The engine keeps the last element of an id for the next one, which gets its place from elsewhere.
    if (sharedNodes?.get(layoutId)?.members.length === 0) sharedNodes.delete(layoutId);
  }

  /** Before the framework changes the page. */
  willUpdate(): void {
    if (this.isProjecting) this.projection.willUpdate();
  }

  /** After the framework has changed the page. */
  didUpdate(): void {
    if (!this.isProjecting) return;
    this.projection.root?.didUpdate();
    this.refreshCachedLayout();
  }

  /** Takes the present layout as it is, without animating to it. */
  seedLayout(): void {
    if (!this.element) return;
    this.updatePathScroll('measure');
    // What an animation has drawn last may still be there, and is no layout.
    const restore = this.stripToBaseTransforms();
    try {
      this.installLayout();
    } finally {
      restore();
    }
  }

  private installLayout() {
    this.projection.isLayoutDirty = true;
    this.projection.updateLayout();
    this.forgetDistances(this.projection);
    this.lastLayout = cloneMeasurements(this.projection.layout);
  }

  /**
   * While something around an element glides, it is drawn at a distance from that. A reading of either of them alone
   * ends this; the engine itself sees to it only in its own passes, and would leave the element off its place for good.
   */
  private forgetDistances(node: ProjectionNode) {
    if (node.relativeTarget && [node, node.relativeParent].includes(this.projection)) {
      if (!node.currentAnimation) node.targetDelta = undefined;
      node.removeRelativeTarget();
    }
    for (const child of node.children) this.forgetDistances(child);
  }

  /** As `seedLayout`, without any transform; one reading for the node and the caller. */
  refreshLayout({ silent = false } = {}): Rect | null {
    if (!this.element) return null;
    this.updatePathScroll('measure');
    const restore = this.stripToBaseTransforms();
    try {
      this.installLayout();
      this.readSurroundings(this.element);
    } finally {
      restore();
    }
    const rect = this.lastMeasuredRect;
    if (rect && !silent) this.tellMeasured(rect);
    return rect;
  }

  /** Where the element lies, without transforms. Pass "snapshot" before the page changes. */
  measurePageRect(phase: Phase = 'measure', { silent = false } = {}): Rect | null {
    if (!this.element) return null;
    this.updatePathScroll(phase);
    const restore = this.stripToBaseTransforms();
    let box: Box;
    try {
      box = this.projection.measure(false).layoutBox;
      this.readSurroundings(this.element);
    } finally {
      restore();
    }
    this.rememberLayoutBox(box);
    const rect = rectFromBox(box);
    if (!silent) this.tellMeasured(rect);
    return rect;
  }

  private readSurroundings({ parentElement }: HTMLElement) {
    this.surroundings = parentElement && this.toPageRect(parentElement, parentElement.parentElement);
  }

  /** What is known was read before everything around the element moved, unseen: it moved along. */
  followSurroundings(dx: number, dy: number): void {
    for (const box of [this.lastLayout?.layoutBox, this.lastLayout?.measuredBox])
      if (box) shiftBox(box, dx, dy);
    this.shiftFollowingDescendants(dx, dy);
  }

  private tellMeasured(rect: Rect) {
    for (const listener of [...this.measureListeners]) listener(rect);
  }

  onMeasure(listener: RectListener): () => void {
    this.measureListeners.add(listener);
    return () => this.measureListeners.delete(listener);
  }

  /** Tells of each pass that measured this element anew; in a group only. */
  onProjectionCommit(listener: RectListener): () => void {
    this.commitListeners.add(listener);
    return () => this.commitListeners.delete(listener);
  }

  get lastMeasuredRect(): Rect | null {
    return this.lastLayout ? rectFromBox(this.lastLayout.layoutBox) : null;
  }

  rememberLayoutBox(box: Box): void {
    this.latestLayoutBox ??= createBox();
    copyBoxInto(this.latestLayoutBox, box);
  }

  /** Where a running layout animation, its own or one that it follows, draws the element. */
  visualTargetBox(): Box | undefined {
    const { target } = this.projection;
    if (!target) return undefined;
    let node: ProjectionNode | undefined = this.projection;
    while (node) {
      if (node.currentAnimation) return target;
      node = node.relativeTarget ? node.relativeParent : undefined;
    }
    return undefined;
  }

  /** Where the element is drawn now. Reads nothing from the page, which may have let it go already. */
  currentVisualPageRect(): Rect | null {
    if (!this.element) return null;
    const box =
      this.visualTargetBox() ??
      this.latestLayoutBox ??
      this.lastLayout?.layoutBox ??
      this.projection.layout?.layoutBox;
    return box ? rectFromBox(this.projection.applyTransform(cloneBox(box), true)) : null;
  }

  /** Whether what is known explains where the browser says that the element is: a scroll or an animation does. */
  isDrawnAt(viewportRect: Rect, tolerance = 1): boolean {
    const { path } = this.projection;
    if ([this.projection, ...path].some((node) => node.currentAnimation)) return true;
    const expected = this.currentVisualPageRect();
    if (!expected || !this.element) return false;
    const { documentElement, body } = document;
    let left = expected.left - (documentElement.scrollLeft || body.scrollLeft);
    let top = expected.top - (documentElement.scrollTop || body.scrollTop);
    for (const scroller of this.scrollersAround(this.element)) {
      left -= scroller.element.scrollLeft;
      top -= scroller.element.scrollTop;
    }
    const drawn = { ...expected, left, top };
    return (['left', 'top', 'width', 'height'] as const).every(
      (side) => Math.abs(drawn[side] - viewportRect[side]) <= tolerance
    );
  }

  private *scrollersAround(target: Element): Generator<{ node: ProjectionNode; element: HTMLElement }> {
    for (const node of this.projection.path) {
      const element = MotionDomProjectionAdapter.adapters.get(node)?.element;
      if (node !== this.projection.root && node.options.layoutScroll && element?.contains(target)) {
        yield { node, element };
      }
    }
  }

  /** Page space of this adapter for its own element or one around it. */
  pageRectOf(target: Element, phase: Phase = 'measure'): Rect {
    this.updatePathScroll(phase);
    return this.toPageRect(target, target);
  }

  private toPageRect(target: Element, scrolled: Element | null): Rect {
    const rect = toRect(target.getBoundingClientRect());
    const scrollers = scrolled ? Array.from(this.scrollersAround(scrolled), ({ node }) => node) : [];
    for (const node of [this.projection.root, ...scrollers]) {
      rect.left += node?.scroll?.offset.x ?? 0;
      rect.top += node?.scroll?.offset.y ?? 0;
    }
    return rect;
  }

  /**
   * A dragged element stays under the pointer: its layout isn't animated, and `onSlotMove` hears how far it moved.
   */
  commitDraggedLayoutChange(
    previousRect: Rect | undefined,
    onSlotMove: (dx: number, dy: number) => void
  ): void {
    if (!this.element || !this.layout) return;
    const node = this.projection;
    // How far it is dragged stands in its style, where the engine doesn't know of it.
    const restore = this.stripToBaseTransforms();
    const finish = () => {
      if (!stopListening) return;
      stopListening();
      stopListening = undefined;
      node.isAnimationBlocked = false;
      restore();
    };
    let stopListening: (() => void) | undefined = node.addEventListener(
      'didUpdate',
      ({ delta, hasLayoutChanged }: LayoutUpdateData) => {
        finish();
        if (hasLayoutChanged) onSlotMove(delta.x.translate, delta.y.translate);
      }
    );
    node.isAnimationBlocked = true;
    // What is in it stays in it. The engine tells of them after the element itself.
    const inside = [...this.descendantsOf(node)].filter((one) => !one.isAnimationBlocked);
    for (const one of inside) one.isAnimationBlocked = true;
    this.commitObservedLayoutChange(previousRect);
    queueMicrotask(() =>
      queueMicrotask(() => {
        finish();
        for (const one of inside) one.isAnimationBlocked = false;
      })
    );
  }

  private *descendantsOf(node: ProjectionNode): Generator<ProjectionNode> {
    for (const child of node.children) {
      yield child;
      yield* this.descendantsOf(child);
    }
  }

  /** Animates a change that is already in the page: from `previousRect`, or from the cache. */
  commitObservedLayoutChange(previousRect?: Rect | null, { ownSubtreeChanged = false } = {}): void {
    if (!this.isProjecting) return;
    const node = this.projection;
    const snapshot = previousRect
      ? measurementsFromRect(previousRect, this.lastLayout ?? node.layout)
      : this.lastLayout;
    if (!snapshot) return this.seedLayout();
    node.root?.startUpdate();
    this.seedCachedSnapshotsForSubtree(node, snapshot, ownSubtreeChanged);
    this.seedCachedSnapshotsForGroup();
    node.root?.didUpdate();
    this.refreshCachedLayout();
  }

  /** Lets every member of a group that has moved glide to its place. */
  static commitGroup(group: NodeGroup): void {
    const members = MotionDomProjectionAdapter.groupMembers.get(group) ?? [];
    const first = [...members].find(({ element }) => element);
    if (!first) return;
    first.projection.root?.startUpdate();
    const seeded = first.seedCachedSnapshotsForGroup() + first.seedOwnOnScreenSnapshot();
    if (seeded > 0) first.projection.root?.didUpdate();
  }

  /** Whether the element moved only because the one around it did. */
  isFollowingAncestorUpdate(previous: Rect, next: Rect): boolean {
    if (!this.element || !this.group || this.projection.isLayoutDirty || !sameSize(previous, next))
      return false;
    const ancestor = this.nearestProjectingAncestor();
    const ancestorNext = ancestor?.measurePageRect('measure', { silent: true });
    if (!ancestor || !ancestorNext) return false;
    const { lastUpdate } = ancestor;
    const ancestorPrevious =
      lastUpdate && rectsMatch(lastUpdate.next, ancestorNext)
        ? lastUpdate.previous
        : ancestor.lastMeasuredRect;
    if (!ancestorPrevious || rectsMatch(ancestorPrevious, ancestorNext)) return false;
    return (
      near(previous.left - ancestorPrevious.left, next.left - ancestorNext.left) &&
      near(previous.top - ancestorPrevious.top, next.top - ancestorNext.top)
    );
  }

  finishAnimation(): void {
    if (!this.element || !this.layout) return;
    this.finishAnimationForSubtree(this.projection);
    this.seedLayout();
  }

  /** Holds the element's own layout animation back while the one around it grows. */
  blockLayoutAnimation(): void {
    if (!this.element || !this.layout) return;
    this.projection.isAnimationBlocked = true;
    this.finishAnimation();
  }

  unblockLayoutAnimation(): void {
    if (!this.element || !this.layout) return;
    this.projection.isAnimationBlocked = false;
    this.seedLayout();
  }

  isAnimating(): boolean {
    return this.node !== undefined && this.isAnimatingSubtree(this.node);
  }

  syncGroupMembership(): void {
    if (!this.group || this.isProjecting === this.isGroupMember) return;
    if (!this.isProjecting) return this.leaveGroup();
    this.isGroupMember = true;
    this.group.add(this.projection);
    const members = MotionDomProjectionAdapter.groupMembers.get(this.group) ?? new Set();
    MotionDomProjectionAdapter.groupMembers.set(this.group, members.add(this));
  }

  leaveGroup(): void {
    if (!this.group || !this.isGroupMember) return;
    this.isGroupMember = false;
    MotionDomProjectionAdapter.groupMembers.get(this.group)?.delete(this);
    this.group.remove(this.projection);
  }

  nearestProjectingAncestor(): MotionDomProjectionAdapter | null {
    let ancestor = this.parent;
    while (ancestor && !ancestor.isProjecting) ancestor = ancestor.parent;
    return ancestor;
  }

  /** Gives the others of the group a snapshot of where they are drawn; tells how many. */
  seedCachedSnapshotsForGroup(): number {
    const members = (this.group && MotionDomProjectionAdapter.groupMembers.get(this.group)) ?? [];
    let seeded = 0;
    for (const member of members) if (member !== this) seeded += member.seedOwnOnScreenSnapshot();
    return seeded;
  }

  seedOwnOnScreenSnapshot(): 0 | 1 {
    if (!this.isProjecting || this.projection.isLayoutDirty) return 0;
    const snapshot = this.onScreenSnapshot();
    if (!snapshot) return 0;
    this.seedSnapshot(this.projection, snapshot);
    return 1;
  }

  /** In mid-animation an element is drawn at its target, not at its layout. */
  onScreenSnapshot(): Measurements | undefined {
    const { currentAnimation, target, layout } = this.projection;
    return currentAnimation && target
      ? measurementsFromRect(rectFromBox(target), this.lastLayout ?? layout)
      : cloneMeasurements(this.lastLayout);
  }

  private seedSnapshot(node: ProjectionNode, snapshot: Measurements) {
    this.prepareSnapshotPath(node);
    node.snapshot = snapshot;
    node.isLayoutDirty = true;
  }

  /** Moves what is known of the elements inside that a pass didn't measure. */
  shiftFollowingDescendants(dx: number, dy: number, node: ProjectionNode = this.projection): void {
    if (dx === 0 && dy === 0) return;
    for (const child of node.children) {
      // A measured one tells its own.
      if (child.snapshot) continue;
      const adapter = MotionDomProjectionAdapter.adapters.get(child);
      for (const box of [
        adapter?.lastLayout?.layoutBox,
        adapter?.lastLayout?.measuredBox,
        adapter?.latestLayoutBox
      ]) {
        if (box) shiftBox(box, dx, dy);
      }
      this.shiftFollowingDescendants(dx, dy, child);
    }
  }

  /** Gives a node and those inside it, of other groups only with `acrossGroups`, snapshots from their caches. */
  seedCachedSnapshotsForSubtree(node: ProjectionNode, snapshot?: Measurements, acrossGroups = false): void {
    const adapter = MotionDomProjectionAdapter.adapters.get(node);
    if (acrossGroups || node === this.projection || adapter?.group === this.group) {
      const seed = cloneMeasurements(snapshot ?? adapter?.lastLayout);
      if (seed && projects(node)) this.seedSnapshot(node, seed);
    }
    for (const child of node.children) {
      this.seedCachedSnapshotsForSubtree(child, undefined, acrossGroups);
    }
  }

  /** What the engine does around a node that it measures itself. */
  prepareSnapshotPath(node: ProjectionNode): void {
    if (node.root) node.root.hasTreeAnimated = true;
    for (const ancestor of node.path) {
      ancestor.shouldResetTransform = true;
      ancestor.updateScroll('snapshot');
      if (ancestor.options.layoutRoot) ancestor.willUpdate(false);
    }
  }

  finishAnimationForSubtree(node: ProjectionNode): void {
    if (node.pendingAnimation) cancelFrame(node.pendingAnimation);
    node.pendingAnimation = undefined;
    node.finishAnimation();
    node.targetDelta = node.relativeTarget = node.target = undefined;
    node.isProjectionDirty = true;
    node.scheduleRender();
    for (const child of node.children) this.finishAnimationForSubtree(child);
  }

  isAnimatingSubtree(node: ProjectionNode): boolean {
    return (
      Boolean(node.currentAnimation) || [...node.children].some((child) => this.isAnimatingSubtree(child))
    );
  }

  /** Takes what is animated out of the transforms of the element and those around it, for a reading. */
  stripToBaseTransforms(): () => void {
    const stripped: [element: HTMLElement, transform: string][] = [];
    for (const node of [...this.projection.path, this.projection]) {
      const adapter = MotionDomProjectionAdapter.adapters.get(node);
      if (!adapter?.element) continue;
      const { style } = adapter.element;
      const base = adapter.getBaseTransform?.() || 'none';
      if (style.transform === base) continue;
      // To write is dear: the page would be laid out anew for each of many elements.
      const isBare = !style.transform && base === 'none';
      if (isBare && getComputedStyle(adapter.element).transform === 'none') continue;
      stripped.push([adapter.element, style.transform]);
      style.transform = base;
    }
    return () => {
      for (const [element, transform] of stripped.reverse()) element.style.transform = transform;
    };
  }

  updatePathScroll(phase: Phase): void {
    for (const node of [...this.projection.path, this.projection]) this.refreshNodeScroll(node, phase);
  }

  refreshNodeScroll(node: ProjectionNode, phase: Phase): void {
    // The engine reads each phase once a pass, and this reading may stand between two.
    if (node.scroll?.phase === phase) node.scroll.animationId = -1;
    node.updateScroll(phase);
  }

  refreshCachedLayout(): void {
    this.lastLayout = cloneMeasurements(this.projection.layout);
    this.cancelRefresh();
    this.refreshRafId = requestAnimationFrame(() => {
      this.refreshRafId = null;
      if (this.element) this.lastLayout = cloneMeasurements(this.projection.layout);
    });
  }

  private cancelRefresh() {
    if (this.refreshRafId !== null) cancelAnimationFrame(this.refreshRafId);
    this.refreshRafId = null;
  }
}
