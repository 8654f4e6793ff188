/**
 * An entrance that the app server has drawn begins as soon as the page is read: a script beside the element starts
 * what the browser can animate alone, and the engine takes over from there once it runs.
 */
import { mapEasingToNativeEasing, optimizedAppearDataAttribute, transformProps } from '../engine';
import type { AnimationOptions, Target, TargetValue } from '../types';
import { resolveRestingValues } from './keyframes';
import { REDUCED_MOTION_QUERY } from './reducedMotion.svelte';
import { mergeInlineStyles, parseStyleString } from './style';
import { getValueTransition } from './transitions';

export interface OptimizedAppearEntry {
  name: string;
  keyframes: [from: TargetValue, to: TargetValue];
  options: KeyframeAnimationOptions;
}

interface AppearAnimation {
  animation: Animation;
  /** Null while the value is only held at its start. */
  startTime: number | null;
}

export interface AppearRegistry {
  animations: Map<string, AppearAnimation>;
  /** Whether the engine has taken over an element, by its appear id. */
  complete: Map<string, boolean>;
  started: { id: string; name: string }[];
  readyAnimation?: Animation;
  startFrameTime?: number;
}

declare global {
  interface Window {
    __KinetraAppear?: AppearRegistry;
  }
}

const DEFAULT_SECONDS = 0.3;

/** Besides opacity and transform. */
const APPEAR_VALUES = new Set(['filter', 'clipPath']);

export const readStyleProp = (style: string, property: string): string | undefined =>
  parseStyleString(style).get(property);

export function extractKeyframeScalar(value: unknown): TargetValue | undefined {
  const isScalar = (one: unknown): one is TargetValue => typeof one === 'string' || typeof one === 'number';
  return Array.isArray(value) ? value.find(isScalar) : isScalar(value) ? value : undefined;
}

export function toNativeOptions(transition: AnimationOptions | undefined): KeyframeAnimationOptions {
  const { duration, delay, ease } = transition ?? {};
  const milliseconds = 1000 * (typeof duration === 'number' ? duration : DEFAULT_SECONDS);
  const native = mapEasingToNativeEasing(ease, milliseconds);
  const easing = Array.isArray(native) ? (native[0] ?? 'linear') : native;
  return {
    duration: milliseconds,
    delay: typeof delay === 'number' ? delay * 1000 : 0,
    fill: 'both',
    ...(easing && { easing })
  };
}

/** What of an entrance can start before the engine runs. */
export function createOptimizedAppearData(
  initial: Target | undefined,
  animate: Target | undefined,
  transition: AnimationOptions | undefined
): OptimizedAppearEntry[] {
  const target = resolveRestingValues(animate);
  if (!initial || !target) return [];
  const entries: OptimizedAppearEntry[] = [];
  const add = (name: string, from: TargetValue | undefined, to: TargetValue | undefined) => {
    if (from === undefined || to === undefined) return;
    const options = toNativeOptions(getValueTransition(transition, name));
    entries.push({ name, keyframes: [from, to], options });
  };

  add('opacity', extractKeyframeScalar(initial.opacity), extractKeyframeScalar(target.opacity));
  const [from, to] = [initial, target].map((values) =>
    readStyleProp(mergeInlineStyles('', values), 'transform')
  );
  if (from && to && from !== to) add('transform', from, to);
  for (const name of Object.keys(initial).filter((name) => APPEAR_VALUES.has(name))) {
    const [start, end] = [initial[name], target[name]].map(extractKeyframeScalar);
    if (start !== end) add(name, start, end);
  }
  return entries;
}

/** Written by hand and not taken from a function, which a build may have rewritten. */
const BOOTSTRAP = `(function(p,asks){
var w=window;if(w.MotionIsMounted)return;
var id=p.id,entries=p.entries,e=document.querySelector('[${optimizedAppearDataAttribute}="'+id.replace(/["\\\\]/g,"\\\\$&")+'"]');
if(!e||!e.animate)return;
if(asks&&w.matchMedia("${REDUCED_MOTION_QUERY}").matches){e.style.transform="none";entries=entries.filter(function(x){return x.name!="transform"})}
var r=w.__KinetraAppear=w.__KinetraAppear||{animations:new Map,complete:new Map,started:[]},a=r.animations;
function slot(id,name){return id+": "+name}
w.MotionHasOptimisedAnimation=w.MotionHasOptimisedAnimation||function(id,name){return!!id&&(name?a.has(slot(id,name)):r.complete.has(id))};
w.MotionHandoffMarkAsComplete=w.MotionHandoffMarkAsComplete||function(id){if(r.complete.has(id))r.complete.set(id,true)};
w.MotionHandoffIsComplete=w.MotionHandoffIsComplete||function(id){return r.complete.get(id)===true};
w.MotionCancelOptimisedAnimation=w.MotionCancelOptimisedAnimation||function(id,name){var s=slot(id,name),x=a.get(s);if(x){x.animation.cancel();a.delete(s);if(!a.size)delete w.MotionCancelOptimisedAnimation}};
r.complete.set(id,false);
entries.forEach(function(x){
function run(options,frames){var o={};o[x.name]=frames;return e.animate(o,options)}
var s=slot(id,x.name),k=x.keyframes;
if(!r.readyAnimation){r.readyAnimation=run({duration:10000,easing:"linear",fill:"both"},[k[0],k[0]]);a.set(s,{animation:r.readyAnimation,startTime:null})}
function start(){
r.readyAnimation.cancel();
if(r.startFrameTime===undefined)r.startFrameTime=performance.now();
var n=run(x.options,k);n.startTime=r.startFrameTime;
a.set(s,{animation:n,startTime:r.startFrameTime});r.started.push({id:id,name:x.name})}
if(r.readyAnimation.ready)r.readyAnimation.ready.then(start).catch(function(){});else start()})})`;

/**
 * The script element that starts an entrance, or nothing where there is none. `asksSystem`: the server can't know
 * whether the system asks for less motion, so the script looks.
 */
export function createOptimizedAppearScript(
  id: string | undefined,
  entries: OptimizedAppearEntry[],
  asksSystem = false
): string {
  if (!id || entries.length === 0) return '';
  const payload = JSON.stringify({ id, entries }).replaceAll('<', '\\u003c');
  return `<script>${BOOTSTRAP}(${payload},${asksSystem})</${'script'}>`;
}

/** The engine animates each transform by itself, the page all of them as one. */
export const optimizedAppearKey = (id: string, name: string): string =>
  `${id}: ${transformProps.has(name) ? 'transform' : name}`;

export function getOptimizedAppearRegistry(): AppearRegistry | undefined {
  if (typeof window === 'undefined') return undefined;
  return (window.__KinetraAppear ??= { animations: new Map(), complete: new Map(), started: [] });
}

/** Lets the engine continue what the scripts have started. */
export function installOptimizedAppearHandoff(): void {
  const registry = getOptimizedAppearRegistry();
  if (!registry) return;
  const { animations, complete } = registry;

  window.MotionHasOptimisedAnimation = (id, name) =>
    !!id && (name ? animations.has(optimizedAppearKey(id, name)) : complete.has(id));
  window.MotionHandoffMarkAsComplete = (id) => {
    if (complete.has(id)) complete.set(id, true);
  };
  window.MotionHandoffIsComplete = (id) => complete.get(id) === true;

  window.MotionCancelOptimisedAnimation = (id, name, frame) => {
    if (!id || !name) return;
    const key = optimizedAppearKey(id, name);
    const running = animations.get(key);
    if (!running) return;
    const cancel = () => running.animation.cancel();
    // Only when the engine's own animation has surely been drawn.
    if (frame) frame.postRender(() => frame.postRender(cancel));
    else cancel();
    animations.delete(key);
    if (animations.size === 0) delete window.MotionCancelOptimisedAnimation;
  };

  window.MotionHandoffAnimation = (id, name, frame) => {
    const running = animations.get(optimizedAppearKey(id, name));
    if (!running) return null;
    const cancel = () => window.MotionCancelOptimisedAnimation?.(id, name, frame);
    running.animation.onfinish = cancel;
    if (running.startTime !== null && !complete.get(id)) return running.startTime;
    cancel();
    return null;
  };
}

export const hasOptimizedAppearAnimation = (id: string | undefined): boolean =>
  Boolean(id && typeof window !== 'undefined' && window.MotionHasOptimisedAnimation?.(id));

export function markOptimizedAppearComplete(id: string | undefined): void {
  if (id) window.MotionHandoffMarkAsComplete?.(id);
}

export function markMotionMounted(): void {
  window.MotionIsMounted = true;
}
