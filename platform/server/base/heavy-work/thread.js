// Runs one function of a module in a thread of its own.
import { parentPort, workerData } from 'node:worker_threads';

const { module, name, given } = workerData;
if (module.endsWith('.ts')) (await import('tsx/esm/api')).register();
const work = (await import(module))[name];
parentPort.postMessage('begins');
parentPort.postMessage({ answer: await work(...given) });
