/** The texts, one JSON document for each namespace, parsed when first asked for. */
export default import.meta.glob<string>('./*.json', { query: '?raw', import: 'default', eager: true });
