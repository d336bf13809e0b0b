/**
 * Documents are GraphQL texts, which the data layer interprets. Here, only their selection is read, so that the caller gets
 * the part that it has asked for, and not the whole answer.
 */
export interface Selection {
  /** Name in the answer to what is selected below it; null for a field without a selection. */
  fields: Map<string, Selection | null>;
}
export interface Shape {
  operation: 'query' | 'mutation';
  root: Selection;
}

const TOKEN = /"""[\s\S]*?"""|"(?:[^"\\\n]|\\.)*"|#[^\n]*|\.\.\.|[_A-Za-z]\w*|[{}()[\]:$@!=|&]|-?\d[\w.+-]*/g;

export function shapeOf(text: string): Shape {
  const tokens = (text.match(TOKEN) ?? []).filter((token) => !token.startsWith('#'));
  const fragments = new Map<string, number>();
  let at = 0;
  const skipBrackets = (open: string, close: string): void => {
    for (let depth = 0; at < tokens.length; at++) {
      if (tokens[at] === open) depth++;
      else if (tokens[at] === close && --depth === 0) break;
    }
    at++;
  };
  const skipDirectives = (): void => {
    while (tokens[at] === '@') {
      at += 2;
      if (tokens[at] === '(') skipBrackets('(', ')');
    }
  };
  const into = (selection: Selection): void => {
    at++;
    while (at < tokens.length && tokens[at] !== '}') {
      if (tokens[at] === '...') {
        at++;
        if (tokens[at] === 'on' || tokens[at] === '{' || tokens[at] === '@') {
          if (tokens[at] === 'on') at += 2;
          skipDirectives();
          into(selection);
        } else {
          const fragment = fragments.get(tokens[at++]!);
          const back = at;
          if (fragment !== undefined) {
            at = fragment;
            into(selection);
          }
          at = back;
          skipDirectives();
        }
        continue;
      }
      let name = tokens[at++]!;
      if (tokens[at] === ':') {
        at += 2;
        name = tokens[at - 3]!;
      }
      if (tokens[at] === '(') skipBrackets('(', ')');
      skipDirectives();
      if (tokens[at] === '{') {
        const below = selection.fields.get(name) ?? { fields: new Map() };
        into(below);
        selection.fields.set(name, below);
      } else selection.fields.set(name, null);
    }
    at++;
  };

  for (at = 0; at < tokens.length; )
    if (tokens[at] === 'fragment') {
      const name = tokens[at + 1]!;
      while (tokens[at] !== '{') at++;
      fragments.set(name, at);
      skipBrackets('{', '}');
    } else if (tokens[at] === '{') skipBrackets('{', '}');
    else at++;

  let operation: Shape['operation'] = 'query';
  for (at = 0; at < tokens.length && tokens[at] !== '{'; ) {
    if (tokens[at] === 'fragment') {
      while (tokens[at] !== '{') at++;
      skipBrackets('{', '}');
      continue;
    }
    if (tokens[at] === 'mutation') operation = 'mutation';
    if (tokens[at] === '(') skipBrackets('(', ')');
    else at++;
  }
  const root: Selection = { fields: new Map() };
  into(root);
  return { operation, root };
}

/**
 * Goes down through all levels that select exactly one field, to a list, a plain value or a record with several fields. An
 * empty record comes from a type condition that didn't match, and counts as nothing.
 */
export function unwrap(root: Selection, data: unknown): unknown {
  let selection: Selection | null = root;
  let value = data;
  while (selection && selection.fields.size === 1) {
    if (value === null || value === undefined || Array.isArray(value) || typeof value !== 'object') break;
    const [name, below]: [string, Selection | null] = selection.fields.entries().next().value!;
    value = (value as Record<string, unknown>)[name];
    selection = below;
  }
  return value ?? null;
}
