export { exactRecord, ProvenanceCollector, type ProvenanceRecord } from './collector';
export * from './ledger';
export * from './mappedString';
export * from './segments';
export { markUnknown, traceLexer } from './tracer';
