import { useContext, useEffect, useRef } from 'react';
import { createMeasurement, endMeasurement, MetricName, widgetSoftDeleteMutation } from '../../data';
import { textsOf } from '../../i18n';
import type { Navigation } from '../../kit';
import { Widget } from '../../home/frame/Widget';
import { HomeContext } from '../../home/HomeContext';
import { homeLogger, type WidgetProps } from '../../home/widgets';
import { useIsGamificationOBEEligible } from '../firstRun/eligibility';
import { Checklist } from './Checklist';

const text = textsOf('Home');
const openActivity = ({ push }: Navigation) => push('UserActivityStack');
