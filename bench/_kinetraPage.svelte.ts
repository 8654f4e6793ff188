import { flushSync, mount, unmount, type ComponentProps } from 'svelte';
import Letters from '../packages/kinetra/testing/Letters.svelte';
import { nextFrame } from './_frames.ts';

type Settings = Omit<ComponentProps<typeof Letters>, 'shown'>;

const DURATION = 200;

/** Lets letters appear, waits until they stand, lets them leave and waits until they are gone. */
async function cycle(settings: Omit<Settings, 'duration'>): Promise<void> {
  const props = $state({ ...settings, duration: DURATION, shown: false });
  const target = document.body.appendChild(document.createElement('p'));
  const letters = mount(Letters, { target, props });
  flushSync();
  props.shown = true;
  await settled();
  props.shown = false;
  await settled();
  await unmount(letters);
  target.remove();
  await nextFrame();
}

async function settled() {
  await nextFrame();
  await nextFrame();
  while (document.getAnimations().length > 0) await nextFrame();
  await nextFrame();
}

Object.assign(window, { cycle });
