/** Apart from the reports' schemas, which the host would otherwise load at its start. */
export const MAX_PDF_BYTES = 10 * 1024 * 1024;
