/** The accounts that are there at the first start. */
import type { Service } from '../service';

export const demoAccount = {
  email: 'robin@quilldex.example',
  password: 'green-ink-42',
  name: 'Robin Calder',
};
export const secondAccount = { email: 'sam@quilldex.example', password: 'blue-ink-42', name: 'Sam Whitlow' };

export function seedDemo(service: Service): void {
  for (const account of [demoAccount, secondAccount]) {
    if (service.accounts.find(account.email)) continue;
    const user = service.accounts.create(account);
    const library = service.library(user.id);
    library.createNote({
      seed: 'welcome',
      title: 'Welcome to Quilldex',
      content: '<qd-note><div>Tap a note to read it, tap its text to write.</div></qd-note>',
    });
  }
}
