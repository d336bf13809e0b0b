import { expect, test } from 'vitest';
import * as service from '../../../protocol/service';
import type { ServiceDef } from '../../../protocol/thrift/types';

const stores: Record<string, ServiceDef> = {
  UserStore: service.UserStore,
  NoteStore: service.NoteStore,
  MessageStore: service.MessageStore,
  UtilityStore: service.UtilityStore,
  ExperimentsService: service.ExperimentsService,
  CommunicationEngine: service.CommunicationEngine,
};

const bases: Record<string, string> = { string: 'string', bool: 'boolean', binary: 'Uint8Array' };

/** Types can't tell the order of a call's arguments, which only the tables know, so the signatures are written out. */
test('the signatures are those of the method tables; "vitest -u" writes them anew', async () => {
  const names = Object.keys(stores).sort();
  const lines = [
    '// Written by calls.test.ts from the tables of protocol/service.',
    "import type { Trace } from '../../core/trace';",
    `import type { ${names.join(', ')} } from '../../protocol/service';`,
    "import type { Answer, Given } from './signatures';",
  ];
  for (const [store, def] of Object.entries(stores)) {
    lines.push('', `export interface ${store}Calls {`);
    for (const [name, { args }] of Object.entries(def)) {
      const call = `typeof ${store}.${name}`;
      const given = Object.entries(args).map(([arg, [, type]]) => {
        const base = typeof type === 'string' ? (bases[type] ?? 'number') : `Given<${call}, '${arg}'>`;
        return `${arg}: ${base}`;
      });
      lines.push(`  ${name}(${['trc: Trace', ...given].join(', ')}): Answer<${call}>;`);
    }
    lines.push('}');
  }
  await expect(`${lines.join('\n')}\n`).toMatchFileSnapshot('../../contracts/calls.generated.ts');
});
