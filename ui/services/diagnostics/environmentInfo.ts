import { logger } from '../../../core/logger';
import { sleep } from '../../../core/promises';
import { deployment } from '../../../protocol/deployment';
import {
  BuildType,
  getBuildType,
  getClientVersion,
  gql,
  notebooksCountQuery,
  notesCountQuery,
  notesInTrashCountQuery,
} from '../../data';
import { getLocale, getLocaleForCommonEditor, getLocaleForMoment, getSystemLocale } from '../../i18n';
import { host } from '../../kit';

const accountQuery = gql('{ me { username serviceLevel } }');
const remoteHostQuery = gql('{ authRemoteHost { remoteHost } }');
const RULE = `${'='.repeat(30)}\n`;
/** The start has better things to do first. */
const PAUSE_MS = 5000;

const builds: Record<string, string> = {
  [BuildType.AppStore]: 'Build: Release\n',
  [BuildType.Internal]: 'Build: Internal\n',
};

async function read(address: string): Promise<string | null> {
  try {
    const response = await fetch(host().resolveAddress(address));
    return response.ok ? await response.text() : null;
  } catch {
    return null;
  }
}
/** The build has written the file; in a developer's build it is missing. */
async function versionOf(title: string, file: string): Promise<string> {
  const version = await read(`file:///android_asset/${file}`);
  return version === null ? '' : `${title} Version: ${version}`;
}

/** Describes the build, the device and the account, for support requests. */
export async function getEnvironmentInfo(includeOutsideAddress: boolean): Promise<string> {
  const app = [
    `\n${RULE}`,
    builds[getBuildType()] ?? '',
    `Client Version: ${getClientVersion()}\n`,
    await versionOf('Vellora', 'versions.txt'),
    await versionOf('Editor', 'ce.txt'),
    `Locale: ${getLocale()}\tSystem Locale: ${getSystemLocale()}`,
    `  (for Editor: ${getLocaleForCommonEditor()})  (for Dates: ${getLocaleForMoment()})\n`,
    `Date: ${new Date().toDateString()}\n`,
  ];
  await sleep(PAUSE_MS);
  const me = await accountQuery.execute();
  const account = [
    `Username: ${me?.username}\n`,
    `Tier: ${me?.serviceLevel}\n`,
    `Note Count: ${await notesCountQuery.execute()}\n`,
    `Notes In Trash: ${await notesInTrashCountQuery.execute()}\n`,
    `Notebook Count: ${await notebooksCountQuery.execute()}\n`,
    await host().logHelper.nativeLogInfo(includeOutsideAddress, await remoteHostQuery.execute()),
  ];
  if (includeOutsideAddress) {
    const address = await read(deployment.outsideAddressUrl);
    account.push(`External IP Address: ${address ?? 'Unknown'}\n`);
  }
  return [...app, ...account, RULE].join('');
}

export async function logStartupInfo(): Promise<void> {
  try {
    const info = await getEnvironmentInfo(false);
    logger.info(info);
    // The next person can read this log before they have signed in, so it doesn't say whose account it was. What else the
    // page logs names notes, and stays in its console.
    host().writeLog(info.replace(/^Username: .*\n/m, ''));
  } catch (error) {
    logger.debug('The environment is not known', error);
  }
}
