/*
 * Registers the scheduled notification node type with its schema, its index configuration and the
 * converter for entities of that type that come from the Vantle protocol.
 */
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { Plugin } from '../../contracts/plugins';
import { getSnNodeAndEdges } from './converters';
import { scheduledNotificationIndexConfig, scheduledNotificationTypeDef } from './scheduledNotification';

export const getQDScheduledNotificationPlugin = (): Plugin => ({
  name: 'QDScheduledNotification',
  entityTypes: () => ({
    ScheduledNotification: {
      typeDef: scheduledNotificationTypeDef,
      indexConfig: scheduledNotificationIndexConfig,
      vantleConverters: { [ClientVantleTypes.EntityType.SCHEDULED_NOTIFICATION]: getSnNodeAndEdges },
    },
  }),
});
