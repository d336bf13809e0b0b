/**
 * Which values are allowed in the service's structures. The service refuses a write that breaks a rule; clients mend what
 * reaches them all the same, since one impossible date or endless title of a neighbour would spoil a whole list.
 */
import type { StructDef, ThriftType } from '../thrift/types';
import * as limits from './limits';
import { Message, MessageAttachment, MessageFilter, MessageThreadSpec } from './messages';
import {
  BusinessNotebook,
  Note,
  NoteAttributes,
  Notebook,
  NotebookRecipientSettings,
  Resource,
  ResourceAttributes,
  SavedSearch,
  Tag,
  TRecipientStatus,
  TSharedNotebookPrivilegeLevel,
  TSharedNotePrivilegeLevel,
} from './notes';
import { Contact } from './people';
import { NoteFilter } from './search';
import {
  InvitationShareRelationship,
  ManageNotebookSharesParameters,
  ManageNoteSharesParameters,
  ManageWorkspaceSharingRequest,
  MemberShareRelationship,
  NotebookShareTemplate,
  NoteInvitationShare,
  NoteMemberShare,
  NoteShareTemplate,
  PinnedContent,
  TShareRelationshipPrivilegeLevel,
  TWorkspacePrivilegeLevel,
  TWorkspaceType,
  Workspace,
  WorkspaceMembership,
} from './sharing';
import { EmailParameters, MessageStore, NoteStore, UtilityStore } from './stores';
import { Preferences } from './sync';

/**
 * The parameters are never so that rules for texts, numbers and lists fit one interface; callers
 * have to cast what they pass. Null and undefined are skipped before a rule is asked, so no rule
 * has to handle them.
 */
interface Rule {
  isGood(value: never): boolean;
  /** The nearest value that is allowed; undefined leaves the field out. */
  mend(value: never): unknown;
}

/**
 * Control characters, tabs among them, and the line and paragraph separators of Unicode. The g
 * flag makes replace reach them all; with test it would remember a position between calls.
 */
const FORBIDDEN = /[\p{Cc}\p{Zl}\p{Zp}]/gu;
/** Without half a character at its end. */
export const cut = (value: string, max: number): string =>
  value.length > max ? value.slice(0, max).replace(/[\ud800-\udbff]$/, '') : value;
/**
 * Builds a rule for texts of up to max characters. Mending shortens and replaces forbidden
 * characters but doesn't ask the pattern, so a short name like " Trips" comes back unchanged
 * although its leading blank is refused. A tab in a title is accepted, yet "a\tb\nc" becomes "a b
 * c", because the line break sends the whole text to mending.
 */
const text = (max: number, regex?: string): Rule => {
  // Compiled once for each rule. The u flag makes it count whole characters, where length counts
  // UTF-16 units.
  const pattern = regex === undefined ? null : new RegExp(regex, 'u');
  return {
    // An emoji outside the basic plane has length 2, so a pattern gets room for twice max and must
    // hold the exact limit itself. With a title limit of 255, 200 such emoji have length 400 and
    // pass; 300 have length 600, above 510, and fail before the pattern runs. Mending cuts those
    // to 255 units and drops the half character left over, which leaves 127 emoji.
    isGood: (value: string) =>
      value.length <= 2 * max && (pattern ? pattern.test(value) : value.length <= max),
    // Texts that people see must stay readable, whatever form the service wants them in.
    mend: (value: string) => cut(value, max).replace(FORBIDDEN, ' '),
  };
};
/** People type blanks at the ends of a title, and it is saved while they do. */
const title = text(
  limits.QDRS_NOTE_TITLE_LEN_MAX,
  String.raw`^(?:[^\p{Cc}\p{Zl}\p{Zp}]|\t){0,${limits.QDRS_NOTE_TITLE_LEN_MAX}}$`,
);
/** A title that the service takes: pasted ones may have line breaks, or be far too long. */
export const fittingTitle = (given: string): string =>
  title.isGood(given as never) ? given : String(title.mend(given as never));
/** Everybody waits while the service looks for each of its words in each note. */
const search = text(limits.QDRS_SEARCH_QUERY_LEN_MAX);
/** A search that the service takes: people paste whole texts. Half a word at its end would be found nowhere. */
export const fittingSearch = (given: string): string =>
  given.length > limits.QDRS_SEARCH_QUERY_LEN_MAX
    ? cut(given, limits.QDRS_SEARCH_QUERY_LEN_MAX).replace(/\s+\S*$/, '')
    : given;
/**
 * The second alternative lets an empty attribute through, whatever the first one demands.
 */
const attribute = text(limits.QDRS_ATTRIBUTE_LEN_MAX, `${limits.QDRS_ATTRIBUTE_REGEX}|^$`);

/**
 * Both ends are allowed values themselves.
 */
const between = (least: number, most: number): Rule => ({
  // NaN fails both comparisons and so counts as not good.
  isGood: (value: number) => value >= least && value <= most,
  // Math.min and Math.max would hand NaN on, so it is caught first and the field left out. Other
  // numbers move to the nearer end: a latitude of 91 becomes 90, while -100 becomes -90.
  mend: (value: number) => (Number.isNaN(value) ? undefined : Math.min(most, Math.max(least, value))),
});
/** Milliseconds, in the years that calendars can show. */
const time = between(Date.parse('0001-01-01'), Date.parse('9999-12-31'));
const latitude = between(-90, 90);
const longitude = between(-180, 180);
const altitude = between(-1e5, 1e8);
const pixels = between(0, 32_767);
/**
 * Accepts just the numbers that a table of names lists. An unknown number has no nearest one with
 * a like meaning, so mending leaves it out: with { A: 1, B: 3 }, a 2 becomes undefined, not 1 or
 * 3.
 */
const oneOf = (values: Readonly<Record<string, number>>): Rule => {
  const known = new Set(Object.values(values));
  return { isGood: (value: number) => known.has(value), mend: () => undefined };
};
/**
 * Counts the items without looking at them; what they hold is checked by the walk through their
 * own type. Mending keeps the first ones in their order, so of 101 recipients the last is dropped.
 */
const atMost = (most: number): Rule => ({
  isGood: (all: readonly unknown[]) => all.length <= most,
  mend: (all: readonly unknown[]) => all.slice(0, most),
});
/** The service looks for each of them, and others wait meanwhile. */
const recipients = atMost(limits.QDRS_REQUEST_RECIPIENTS_MAX);

/**
 * Shared by the entries of notes and of resources, so that both take the same keys and values.
 */
const applicationData = {
  key: text(limits.QDRS_APPLICATIONDATA_NAME_LEN_MAX, limits.QDRS_APPLICATIONDATA_NAME_REGEX),
  value: text(limits.QDRS_APPLICATIONDATA_VALUE_LEN_MAX),
};
const preferences: Rule = {
  // The limits depend on one another: the name decides how many values are allowed, and their
  // number decides how long one may be. A lone value is measured against a limit of its own; as
  // soon as there are two, both fall under the general one. An empty list passes if its name does.
  isGood: (all: Record<string, string[]>) =>
    Object.entries(all).every(
      ([name, values]) =>
        new RegExp(limits.QDRS_PREFERENCE_NAME_REGEX).test(name) &&
        values.length <=
          (name === limits.QDRS_PREFERENCE_SHORTCUTS
            ? limits.QDRS_PREFERENCE_SHORTCUTS_MAX_VALUES
            : limits.QDRS_MAX_VALUES_PER_PREFERENCE) &&
        values.every(
          ({ length }) =>
            length <=
            (values.length > 1
              ? limits.QDRS_PREFERENCE_VALUE_LEN_MAX
              : limits.QDRS_PREFERENCE_ONLY_ONE_VALUE_LEN_MAX),
        ),
    ),
  mend: (all) => all,
};

/**
 * Ties the rules to the structure's own fields, so that a misspelt field in a literal below
 * doesn't compile.
 */
type RulesFor<S extends StructDef> = { readonly [F in keyof S]?: Rule };
/**
 * Keyed by the definition object itself, not by its name, so a copy of a definition would have no
 * rules. The name is what stands before the dot in a fault.
 */
const rules = new Map<StructDef, [name: string, rules: Readonly<Record<string, Rule>>]>();
/**
 * A second call for the same definition would replace the first. Calls must come before the first
 * check of a value, since the fields found then are kept.
 */
const allow = <S extends StructDef>(name: string, def: S, fields: RulesFor<S>) =>
  rules.set(def, [name, fields as Record<string, Rule>]);

// Attributes need no entry here: the walk reaches them through their type and finds the rules
// registered for it.
allow('Note', Note, { title, created: time, updated: time, deleted: time });
allow('NoteAttributes', NoteAttributes, {
  subjectDate: time,
  shareDate: time,
  reminderTime: time,
  reminderDoneTime: time,
  latitude,
  longitude,
  altitude,
  author: attribute,
  source: attribute,
  sourceURL: attribute,
  sourceApplication: attribute,
  placeName: attribute,
  lastEditedBy: attribute,
  conflictSourceNoteGuid: attribute,
  classifications: {
    // The map is measured as a whole in its JSON form, so quotes and braces count as well: { a:
    // 'b' } has length 9.
    isGood: (all: Record<string, string>) => JSON.stringify(all).length <= limits.QDRS_ATTRIBUTE_LEN_MAX,
    // Cutting the JSON would leave no readable map, so the field goes as a whole.
    mend: () => undefined,
  },
  contentClass: {
    ...text(limits.QDRS_NOTE_CONTENT_CLASS_LEN_MAX, `${limits.QDRS_NOTE_CONTENT_CLASS_REGEX}|^$`),
    // Nobody reads it, and a part of it means nothing.
    mend: () => undefined,
  },
});
allow('Resource', Resource, {
  mime: text(limits.QDRS_MIME_LEN_MAX, limits.QDRS_MIME_REGEX),
  width: pixels,
  height: pixels,
});
allow('ResourceAttributes', ResourceAttributes, {
  timestamp: time,
  latitude,
  longitude,
  altitude,
  fileName: attribute,
  sourceURL: attribute,
  cameraMake: attribute,
  cameraModel: attribute,
  recoType: attribute,
});
// An empty stack is let through by its second alternative; an empty name has to satisfy the name's
// own pattern.
allow('Notebook', Notebook, {
  name: text(limits.QDRS_NOTEBOOK_NAME_LEN_MAX, limits.QDRS_NOTEBOOK_NAME_REGEX),
  stack: text(limits.QDRS_NOTEBOOK_STACK_LEN_MAX, `${limits.QDRS_NOTEBOOK_STACK_REGEX}|^$`),
  serviceCreated: time,
  serviceUpdated: time,
});
allow('BusinessNotebook', BusinessNotebook, {
  notebookDescription: text(limits.QDRS_BUSINESS_NOTEBOOK_DESCRIPTION_LEN_MAX),
  privilege: oneOf(TSharedNotebookPrivilegeLevel),
});
allow('NotebookRecipientSettings', NotebookRecipientSettings, {
  recipientStatus: oneOf(TRecipientStatus),
  stack: text(limits.QDRS_NOTEBOOK_STACK_LEN_MAX, `${limits.QDRS_NOTEBOOK_STACK_REGEX}|^$`),
});
allow('Tag', Tag, { name: text(limits.QDRS_TAG_NAME_LEN_MAX, limits.QDRS_TAG_NAME_REGEX) });
// A stored query must match a pattern besides its length, unlike the words of a NoteFilter, where
// length alone counts.
allow('SavedSearch', SavedSearch, {
  name: text(limits.QDRS_SAVED_SEARCH_NAME_LEN_MAX, limits.QDRS_SAVED_SEARCH_NAME_REGEX),
  query: text(limits.QDRS_SEARCH_QUERY_LEN_MAX, limits.QDRS_SEARCH_QUERY_REGEX),
});
allow('NoteFilter', NoteFilter, { words: search, rawWords: search });
allow('MessageFilter', MessageFilter, { query: search });
allow('Workspace', Workspace, {
  name: text(limits.QDRS_WORKSPACE_NAME_LEN_MAX, limits.QDRS_WORKSPACE_NAME_REGEX),
  descriptionText: text(limits.QDRS_WORKSPACE_DESCRIPTION_LEN_MAX),
  workspaceType: oneOf(TWorkspaceType),
  defaultPrivilegeLevel: oneOf(TWorkspacePrivilegeLevel),
  serviceCreated: time,
  serviceUpdated: time,
});
allow('PinnedContent', PinnedContent, { entityTitle: attribute, entityUri: attribute });
allow('Contact', Contact, { id: text(limits.QDRS_EMAIL_LEN_MAX), name: text(limits.QDRS_USER_NAME_LEN_MAX) });
allow('Message', Message, { body: text(limits.QDRS_MESSAGE_BODY_LEN_MAX), sentAt: time });
allow('MessageAttachment', MessageAttachment, {
  guid: text(limits.QDRS_GUID_LEN_MAX),
  title: text(limits.QDRS_MESSAGE_ATTACHMENT_TITLE_LEN_MAX),
  snippet: text(limits.QDRS_MESSAGE_ATTACHMENT_SNIPPET_LEN_MAX),
});
allow('MessageThreadSpec', MessageThreadSpec, { participants: recipients });
// The arguments of a method are a structure definition too, so a list passed directly to a call
// can have a rule like any field.
allow('validateRecipients', MessageStore.validateRecipients.args, { contacts: recipients });
// The two lists are counted apart: 100 addresses in each pass together.
allow('EmailParameters', EmailParameters, { toAddresses: recipients, ccAddresses: recipients });
allow('ManageNotebookShares', ManageNotebookSharesParameters, {
  membershipsToUpdate: recipients,
  invitationsToCreateOrUpdate: recipients,
  unshares: recipients,
});
allow('ManageNoteShares', ManageNoteSharesParameters, {
  membershipsToUpdate: recipients,
  invitationsToUpdate: recipients,
  membershipsToUnshare: recipients,
  invitationsToUnshare: recipients,
});
allow('ManageWorkspaceSharing', ManageWorkspaceSharingRequest, {
  membershipsToUpdate: recipients,
  membershipsToRemove: recipients,
  invitationsToCreate: recipients,
});
allow('NoteShareTemplate', NoteShareTemplate, {
  recipientContacts: recipients,
  privilege: oneOf(TSharedNotePrivilegeLevel),
});
allow('NoteMemberShare', NoteMemberShare, { privilege: oneOf(TSharedNotePrivilegeLevel) });
allow('NoteInvitationShare', NoteInvitationShare, { privilege: oneOf(TSharedNotePrivilegeLevel) });
allow('NotebookShareTemplate', NotebookShareTemplate, {
  recipientContacts: recipients,
  privilege: oneOf(TSharedNotebookPrivilegeLevel),
});
allow('MemberShare', MemberShareRelationship, {
  individualPrivilege: oneOf(TShareRelationshipPrivilegeLevel),
});
allow('InvitationShare', InvitationShareRelationship, { privilege: oneOf(TShareRelationshipPrivilegeLevel) });
allow('WorkspaceMembership', WorkspaceMembership, { privilege: oneOf(TWorkspacePrivilegeLevel) });
allow('promotionsShown', UtilityStore.promotionsShown.args, {
  promotionIds: atMost(limits.QDRS_REQUEST_PROMOTIONS_MAX),
});
// Registered for this call's arguments, so the value is checked although it stands in no structure
// of its own.
allow('UserSetting', NoteStore.updateUserSetting.args, { value: attribute });
allow('Preferences', Preferences, { preferences });
allow('NoteApplicationData', NoteStore.setNoteApplicationDataEntry.args, applicationData);
allow('ResourceApplicationData', NoteStore.setResourceApplicationDataEntry.args, applicationData);

/**
 * The rule is undefined where a field has none itself but leads to a structure that does, as the
 * attributes of a note do.
 */
type Field = [name: string, rule: Rule | undefined, type: ThriftType];
/**
 * Filled on first use, so that walking a long list of notes doesn't work out the same fields again
 * for each of them.
 */
const checked = new Map<StructDef, Field[]>();
/** The fields of a structure that have a rule, or hold something that has one. */
function fieldsOf(def: StructDef): Field[] {
  let fields = checked.get(def);
  if (!fields) {
    // Notes hold people and people hold nothing of theirs, but a structure that held itself would end here.
    checked.set(def, (fields = []));
    const own = rules.get(def)?.[1];
    // The field's number is passed over; its type decides whether something below has a rule.
    // Fields without either are left out, which spares the walks from visiting them. The order of
    // the definition is kept, and with it which fault is found first.
    for (const [name, [, type]] of Object.entries(def))
      if (own?.[name] || isChecked(type)) fields.push([name, own?.[name], type]);
  }
  return fields;
}
/**
 * The type of the items in a list or set, or of the values in a map, whose keys are not looked at.
 * Null for basic types and structures, so callers rule those out before they rely on a result.
 */
const innerOf = (type: ThriftType): ThriftType | null =>
  typeof type === 'string' || 'struct' in type
    ? null
    : 'map' in type
      ? type.map[1]
      : 'list' in type
        ? type.list
        : type.set;
/**
 * Tells whether a walk into this type could find a rule at all. Rules belong to fields, so a bare
 * basic type has none: list('string') gives false, while list(struct(Note)) is unwrapped to Note,
 * which has rules, and gives true.
 */
function isChecked(type: ThriftType): boolean {
  if (typeof type === 'string') return false;
  return 'struct' in type ? fieldsOf(type.struct).length > 0 : isChecked(innerOf(type)!);
}

/** The name of the first value that isn't allowed, as "Note.title"; null when all are. */
export function faultIn(type: ThriftType, value: unknown): string | null {
  // Also turns basic types away, so what follows deals with structures and containers alone.
  if (value === null || value === undefined || !isChecked(type)) return null;
  if (typeof type === 'object' && 'struct' in type) {
    const record = value as Record<string, never>;
    // For the list [{ title: 'Fine' }, { attributes: { latitude: 91 } }] the first note yields
    // null. In the second, attributes has no rule of its own, so the walk descends, latitude fails
    // there, and "NoteAttributes.latitude" is handed up unchanged.
    for (const [name, rule, inner] of fieldsOf(type.struct)) {
      const given = record[name];
      if (given === null || given === undefined) continue;
      // The entry surely exists here, because a field gets its rule from that same map.
      if (rule && !rule.isGood(given)) return `${rules.get(type.struct)![0]}.${name}`;
      // A field that passes its own rule may still hold something bad: a list of recipients can be
      // short enough and contain a contact whose name is too long.
      const fault = faultIn(inner, given);
      if (fault) return fault;
    }
    return null;
  }
  const inner = innerOf(type)!;
  // Object.values serves arrays and map objects alike.
  for (const item of Object.values(value)) {
    const fault = faultIn(inner, item);
    if (fault) return fault;
  }
  return null;
}

/** Changes the value itself so that everything in it is allowed. */
export function mend(type: ThriftType, value: unknown): void {
  // Takes the same path as faultIn but doesn't stop at the first fault. A bare text or number
  // comes back untouched, since it has no field in which a new value could be put.
  if (value === null || value === undefined || !isChecked(type)) return;
  if (typeof type === 'object' && 'struct' in type) {
    const record = value as Record<string, never>;
    for (const [name, rule, inner] of fieldsOf(type.struct)) {
      const given = record[name];
      if (given === null || given === undefined) continue;
      // Writes into the caller's own object. Where the rule gives undefined, the key stays and
      // holds undefined.
      if (rule && !rule.isGood(given)) record[name] = rule.mend(given) as never;
      else mend(inner, given);
    }
  } else for (const item of Object.values(value)) mend(innerOf(type)!, item);
}
