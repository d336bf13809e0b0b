import { useEffect, useState } from 'react';
import { AppRegistry, StyleSheet, Text, View } from 'react-native';
import { browserPageHost } from '../host/web';
import { takeOwnership } from '../host/web/ownership';
import { stopWorker } from '../host/web/worker';
import { connector, gql, VelloraWorkerIPC } from './data/client';

const host = browserPageHost();
const query = gql<number>('{ NotesNotInTrash { count } }');

function App() {
  const [state, setState] = useState('starting');
  useEffect(() => {
    void (async () => {
      const ownership = await takeOwnership(false);
      if (!ownership) return setState('open elsewhere');
      ownership.onRequest(async () => {
        await stopWorker();
        setState('open elsewhere');
      });
      const properties = await host.startProperties();
      const worker = await host.worker.start('vellora-core.worker', { velloraParams: properties });
      const ipc = new VelloraWorkerIPC(worker, properties.ipcRendererID);
      await ipc.init();
      connector.init(ipc);
      const count = await query.execute().catch((e) => String(e));
      setState(`ready ${count}`);
      host.splash.hide();
    })();
  }, []);
  return (
    <View style={styles.page}>
      <Text testID="state">{state}</Text>
    </View>
  );
}
const styles = StyleSheet.create({ page: { flex: 1, alignItems: 'center', justifyContent: 'center' } });

AppRegistry.registerComponent('Halcyon', () => App);
const rootTag = document.getElementById('root');
if (rootTag) AppRegistry.runApplication('Halcyon', { rootTag });
if (import.meta.env.PROD && 'serviceWorker' in navigator) void navigator.serviceWorker.register('/sw.js');
