/**
 * Gives importers `undefined` as the default export, so calling it throws.
 */
export default undefined;
