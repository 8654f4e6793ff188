/** A number that those who read it are told of when it changes. */
export class Counter {
  value = $state(0);
}
