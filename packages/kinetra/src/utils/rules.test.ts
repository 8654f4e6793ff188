/*
 * Pins down the rules of the small helpers behind motion elements, from variants and keyframes to
 * styles, drawings, entrance scripts and waited-for exits. Most cases feed plain objects in and
 * compare the complete result, so an additional key fails them as much as a missing one. Where
 * identity or restraint matters, toBe and mock functions check that an input is handed back as it
 * is or that a callback stays silent. The exit cases depend on the order of their calls, and each
 * builds its own registry.
 */
import { describe, expect, test, vi } from 'vitest';
import { motionValue } from '../engine';
import { domMax } from '../features';
import { createOptimizedAppearData, createOptimizedAppearScript } from './appear';
import { isAnimationControls, isEmpty, isNativelyFocusable } from './guards';
import { resolveRestingValues, resolveWildcardKeyframes } from './keyframes';
import { createPresenceExitRegistry } from './presenceExitRegistry';
import { filterReducedMotionKeyframes } from './reducedMotion.svelte';
import { extractTransform, mergeInlineStyles, parseStyleString, serializeMotionStyle } from './style';
import {
  computeNormalizedSVGInitialAttrs,
  computeSSRSVGAttrValues,
  computeSSRSVGStyleValues,
  extractSVGMotionValueAttributes,
  isSVGTag,
  resolveSVGTagName,
  SVG_TAGS
} from './svg';
import { getValueTransition, mergeTransitions } from './transitions';
import { resolveAnimate, resolveInitial, resolveVariant, resolveVariantList } from './variants';

describe('variants', () => {
  // An instance of a class is no plain target. Its opacity of 0 would show up in the merged result
  // below if it were taken for one.
  class Odd {
    opacity = 0;
  }
  const variants = {
    small: { scale: 0.5, opacity: 0.5 },
    large: { scale: 2 },
    by: (custom: number) => ({ x: custom }),
    odd: new Odd() as never,
    list: [] as never
  };

  test('a label names its own entry, a function gets the custom value', () => {
    expect(resolveVariant(variants, 'by', 3)).toEqual({ x: 3 });
    // Every plain object inherits toString, so a bare lookup would find a function here and call
    // it as a variant.
    expect(resolveVariant(variants, 'toString')).toBeUndefined();
    expect(resolveVariant(variants, '')).toBeUndefined();
  });

  // Labels merge from left to right: large overrides the scale of small, whose opacity of 0.5
  // stays. Unusable entries are passed over, and if nothing is left the result is undefined, not
  // an empty target.
  test.each([
    [['small', 'large'], { scale: 2, opacity: 0.5 }],
    [['missing', 'odd', 'list', 'large'], { scale: 2 }],
    [['missing'], undefined],
    [[], undefined]
  ])('%j together', (labels, target) => expect(resolveVariantList(variants, labels)).toEqual(target));

  test('what is no label stays as it is', () => {
    expect(resolveInitial(false, variants)).toBe(false);
    expect(resolveAnimate({ x: 1 }, variants)).toEqual({ x: 1 });
    expect(resolveAnimate(undefined, variants)).toBeUndefined();
  });
});

describe('keyframes', () => {
  // The live value is 40. A null repeats the keyframe before it, or the live value in first place.
  // A relative step counts from the live value even after another keyframe, so '+=5' behind 90
  // gives 45, not 95. Without a live value nothing is replaced, and steps with a unit, a space, a
  // trailing dot or an exponent stay as text.
  test.each([
    [{ x: [10, null] }, 40, { x: [10, 10] }],
    [{ x: [null, 90, '+=5'] }, 40, { x: [40, 90, 45] }],
    [{ x: '+=25' }, 40, { x: 65 }],
    [{ x: '-=-2' }, 40, { x: 42 }],
    [{ x: ['+=.5', null] }, 40, { x: [40.5, 40.5] }],
    [{ x: [null, 1], y: '+=3' }, undefined, { x: [null, 1], y: '+=3' }],
    [
      { x: '+=50px', y: '+= 5', z: '+=5.', rotate: '+=1e3' },
      40,
      { x: '+=50px', y: '+= 5', z: '+=5.', rotate: '+=1e3' }
    ]
  ])('%j from %s', (target, live, resolved) =>
    expect(resolveWildcardKeyframes(target, () => live)).toEqual(resolved)
  );

  test('a plain target is not measured', () => {
    // Reading a live value can cost a style computation, so a target without null or relative
    // steps must not trigger it.
    const read = vi.fn();
    const transition = { duration: 1 };
    expect(resolveWildcardKeyframes({ x: [1, 2], opacity: 1, transition }, read)).toEqual({
      x: [1, 2],
      opacity: 1,
      transition
    });
    expect(read).not.toHaveBeenCalled();
  });

  // Trailing nulls are skipped, so b rests at 7. Names with nothing but nulls, relative steps or
  // an empty list are left out, because their end can't be told without a live value.
  test('values rest at their last real keyframe', () =>
    expect(
      resolveRestingValues({ a: [5, 80, 30], b: [7, null], c: [], d: [null, '+=1'], e: '+=3', f: 0.5 })
    ).toEqual({ a: 30, b: 7, f: 0.5 }));
});

// Top-level settings merge one by one, which keeps the linear ease, but the later opacity entry
// replaces the earlier one entirely and its delay of 2 is gone.
test('of two transitions the later wins, and the settings of one value as a whole', () => {
  const first = { duration: 1, ease: 'linear', opacity: { duration: 1, delay: 2 } };
  expect(mergeTransitions(first, { duration: 2, opacity: { duration: 3 } })).toEqual({
    duration: 2,
    ease: 'linear',
    opacity: { duration: 3 }
  });
  // The merge must leave its inputs alone, as a transition object may be shared.
  expect(first.duration).toBe(1);
  // Settings for one value, or the default ones, stand in for the outer ones, so the delay of 1 is
  // lost unless inherit asks for it.
  expect(getValueTransition({ delay: 1, default: { duration: 2 } }, 'x')).toEqual({ duration: 2 });
  expect(getValueTransition({ delay: 1, x: { duration: 2, inherit: true } }, 'x')).toMatchObject({
    delay: 1,
    duration: 2
  });
});

test('less motion leaves what does not move', () => {
  const target = { x: 100, scale: 0.5, opacity: 1, transition: { x: { delay: 1 } } };
  // Only top-level names are filtered; the x inside transition stays.
  expect(filterReducedMotionKeyframes(target, true)).toEqual({ opacity: 1, transition: { x: { delay: 1 } } });
  expect(filterReducedMotionKeyframes(target, false)).toBe(target);
});

describe('styles', () => {
  // The second color overwrites the value but keeps the first position. Only the first colon
  // separates name and value, which keeps url(a:b) whole, and pieces without a colon are dropped.
  test('a text is read declaration by declaration, the last value in the first place', () =>
    expect([...parseStyleString('color: red;; ; background: url(a:b); odd; color: blue')]).toEqual([
      ['color', 'blue'],
      ['background', 'url(a:b)']
    ]));

  // Trimmed because the generated transform is empty when no transform value is animated.
  const lean = (_: object, generated: string) => `${generated} skewX(1deg)`.trim();

  // An animated x replaces the author's whole transform instead of adding to it. Of keyframes the
  // first is written, as it is the state before the animation. A template runs even without
  // animated values, but then yields to a transform the author wrote.
  test.each([
    [
      'animated values win',
      ['color:red; transform: rotate(9deg)', { x: 20 }],
      'color: red; transform: translateX(20px)'
    ],
    ['the first keyframe shows', ['', { opacity: [0, 1], pathLength: 0 }], 'opacity: 0'],
    [
      'values stand in for missing ones',
      ['', {}, { '--x': '1%', backgroundColor: 'red' }],
      'background-color: red; --x: 1%'
    ],
    ['nothing is animated', ['color:red;', {}, {}], 'color: red'],
    ['a template writes the transform', ['', { x: 2 }, null, lean], 'transform: translateX(2px) skewX(1deg)'],
    ['also alone', ['color: red', null, null, lean], 'color: red; transform: skewX(1deg)'],
    ['but not over the author’s', ['transform: none', null, null, lean], 'transform: none']
  ] as [string, Parameters<typeof mergeInlineStyles>, string][])('%s', (_, merged, text) =>
    expect(mergeInlineStyles(...merged)).toBe(text)
  );

  test('a style may hold motion values', () => {
    const style = { opacity: 0.5, x: motionValue(24), transform: undefined };
    expect(serializeMotionStyle(style)).toBe('opacity: 0.5; transform: translateX(24px)');
    // A key that is present but undefined counts as no transform.
    expect(extractTransform(style)).toBe('');
    expect(extractTransform({ transform: motionValue('scale(2)') })).toBe('scale(2)');
    expect(extractTransform('top: 0; transform: scale(3)')).toBe('scale(3)');
  });
});

// An empty href and a null tabindex don't count, whereas a tabindex of -1 does.
test.each([
  ['a', {}, false],
  ['a', { href: '' }, false],
  ['a', { href: '/' }, true],
  ['div', { contenteditable: true }, true],
  ['div', { tabIndex: -1 }, true],
  ['summary', {}, true],
  ['span', { tabindex: null }, false]
])('the keyboard reaches <%s %j>: %s', (tag, attributes, reached) =>
  expect(isNativelyFocusable(tag, attributes)).toBe(reached)
);

test('what counts as empty, and as controls', () => {
  expect([undefined, {}, { opacity: 0 }].map(isEmpty)).toEqual([true, true, false]);
  // An object counts as controls only if its start is a function; a start of 1 is not enough.
  expect([null, {}, { start: 1 }, { start() {} }].map(isAnimationControls)).toEqual([
    false,
    false,
    false,
    true
  ]);
  expect(Object.values(domMax)).toEqual([true, true, true, true]);
});

describe('drawings', () => {
  test('their tags are known in any case', () => {
    // A fixed size makes an accidental addition or loss in the tag list visible. The names a and
    // style also exist in HTML and so don't count as drawings.
    expect(SVG_TAGS.size).toBe(61);
    expect(['path', 'clipPath', 'CIRCLE', 'div', 'a', 'style'].map(isSVGTag)).toEqual([
      true,
      true,
      true,
      false,
      false,
      false
    ]);
    // Capitals throughout are turned back into the SVG spelling; Circle and the unknown div come
    // back unchanged.
    expect(['FEDISPLACEMENTMAP', 'circle', 'Circle', 'div'].map(resolveSVGTagName)).toEqual([
      'feDisplacementMap',
      'circle',
      'Circle',
      'div'
    ]);
  });

  test('their attributes may follow motion values', () => {
    const cx = motionValue(2);
    // The attr prefix is removed only before a capital: attrX becomes x, while attribute keeps its
    // name.
    const { motionValueAttrs, staticAttrs } = extractSVGMotionValueAttributes({
      cx,
      attrX: 4,
      fill: 'red',
      attribute: 1
    });
    expect(motionValueAttrs).toEqual({ cx });
    expect(staticAttrs).toEqual({ x: 4, fill: 'red', attribute: 1 });
    // On the server the current values are written as text, a null one is left out, and opacity
    // goes to the style instead of the attributes.
    const bound = {
      attrX: motionValue(3),
      strokeDashoffset: motionValue(4),
      viewBox: motionValue('0 0 1 1'),
      r: motionValue(null),
      opacity: motionValue(0.5)
    };
    expect(computeSSRSVGAttrValues(bound)).toEqual({ x: '3', 'stroke-dashoffset': '4', viewBox: '0 0 1 1' });
    expect(computeSSRSVGStyleValues(bound)).toEqual({ opacity: 0.5 });
  });

  // With pathLength set to 1, dashes are fractions of the path. A missing length counts as 0, a
  // missing spacing as 1. A numeric offset is negated, 0.25 to -0.25, and '10px' also loses its
  // unit; '-5' and '50%' pass through.
  test.each([
    [{ pathLength: 0 }, '0 1', '0'],
    [{ pathLength: 0.5, pathOffset: 0.25 }, '0.5 1', '-0.25'],
    [{ pathOffset: '10px' }, '0 1', '-10'],
    [{ pathOffset: '-5' }, '0 1', '-5'],
    [{ pathOffset: '50%' }, '0 1', '50%'],
    [{ pathSpacing: 0.2 }, '0 0.2', '0']
  ])('%j is drawn with dashes', (initial, dashes, offset) =>
    expect(computeNormalizedSVGInitialAttrs(initial)).toEqual({
      pathLength: '1',
      'stroke-dasharray': dashes,
      'stroke-dashoffset': offset
    })
  );

  test('other values need none', () => {
    expect(computeNormalizedSVGInitialAttrs({ opacity: 0 })).toBeNull();
    expect(computeNormalizedSVGInitialAttrs(undefined)).toBeNull();
  });
});

describe('what an entrance starts in the page', () => {
  // What is expected without a transition, in milliseconds.
  const options = { duration: 300, delay: 0, fill: 'both' };

  // Opacity gets an entry even if it doesn't change; x from 0 to 0 gets none, nor does a value
  // present on one side only. Transforms share one entry that ends at the last keyframe, here x at
  // 50, with the scale of 1 left out. Color is not started here.
  test.each([
    [{ opacity: 0 }, { opacity: 1 }, [['opacity', 0, 1]]],
    [{ opacity: 1 }, { opacity: 1 }, [['opacity', 1, 1]]],
    [{ x: 0 }, { x: 0 }, []],
    [{ x: 20 }, { opacity: 1 }, []],
    [
      { x: 20, scale: 2 },
      { x: [0, 100, 50], scale: 1 },
      [['transform', 'translateX(20px) scale(2)', 'translateX(50px)']]
    ],
    [
      { filter: ['blur(2px)'], color: 'red' },
      { filter: 'none', color: 'blue' },
      [['filter', 'blur(2px)', 'none']]
    ]
  ])('%j to %j', (initial, animate, expected) =>
    expect(createOptimizedAppearData(initial, animate, undefined)).toEqual(
      expected.map(([name, from, to]) => ({ name, keyframes: [from, to], options }))
    )
  );

  test('its timing is that of each value', () => {
    // The transition passed in outranks the target's own, so the duration of 9 must not appear.
    const timingOf = (transition: object) =>
      createOptimizedAppearData({ opacity: 0 }, { opacity: 1, transition: { duration: 9 } }, transition)[0]
        .options;
    const common = { duration: 0.6, delay: 0.1, ease: [0.1, 0.2, 0.3, 0.4] };
    expect(timingOf(common)).toEqual({
      duration: 600,
      delay: 100,
      fill: 'both',
      easing: 'cubic-bezier(0.1, 0.2, 0.3, 0.4)'
    });
    // The opacity settings replace the common ones, which brings delay and easing back to their
    // defaults.
    expect(timingOf({ ...common, opacity: { duration: 1 } })).toEqual({ ...options, duration: 1000 });
    expect(timingOf({ delay: 0.1, opacity: { duration: 1, inherit: true } })).toMatchObject({ delay: 100 });
    expect(timingOf({ ease: [] })).toMatchObject({ easing: 'linear' });
  });

  test('no value ends its script', () => {
    const entries = createOptimizedAppearData({ filter: 'a' }, { filter: '</script><b>' }, undefined);
    // Only the script's own opening and closing tags may hold this character. Copied unchanged,
    // the filter value would add two more and end the script early.
    expect(createOptimizedAppearScript('a', entries).match(/</g)).toHaveLength(2);
    expect(createOptimizedAppearScript('a', [])).toBe('');
    expect(createOptimizedAppearScript(undefined, entries)).toBe('');
  });
});

describe('exits that are waited for', () => {
  const setup = () => {
    const registry = createPresenceExitRegistry();
    return { registry, done: vi.fn() };
  };

  test('all must have ended, newcomers too', () => {
    const { registry, done } = setup();
    registry.register(1);
    const complete = registry.begin(done);
    // Joining during a cycle counts as taking part in it, so this one has to finish or leave as
    // well.
    const leave = registry.register(2);
    // An id that nobody registered is ignored.
    complete(3);
    complete(1);
    expect(done).not.toHaveBeenCalled();
    // Leaving removes the last unfinished participant and thereby ends the cycle. The second call
    // finds its record gone and does nothing.
    leave();
    leave();
    expect(done).toHaveBeenCalledOnce();
  });

  test('an earlier round tells nothing any more', () => {
    const { registry, done } = setup();
    registry.register(1);
    // Each begin raises the cycle number, so this function no longer matches once the next cycle
    // starts.
    const stale = registry.begin(vi.fn());
    const complete = registry.begin(done);
    stale(1);
    expect(done).not.toHaveBeenCalled();
    registry.cancel();
    complete(1);
    expect(done).not.toHaveBeenCalled();
  });

  test('without anybody to wait for, a round does not end by itself', () => {
    const { registry, done } = setup();
    registry.begin(done);
    expect(done).not.toHaveBeenCalled();
    // Registers and leaves at once. Joining marks the cycle as taken part in, and leaving then
    // finds nobody unfinished.
    registry.register(1)();
    expect(done).toHaveBeenCalledOnce();
  });

  test('who registers anew is not removed by the old', () => {
    const { registry, done } = setup();
    const old = registry.register(1);
    registry.register(1);
    const complete = registry.begin(done);
    // The second registration put a new record under the same id, so the old function no longer
    // matches it. Had it removed that record, the cycle would have ended here.
    old();
    expect(done).not.toHaveBeenCalled();
    complete(1);
    expect(done).toHaveBeenCalledOnce();
  });
});
