/*
 * Measures how the cost of handling a poll that reports one device depends on the size of the
 * house. The polls run through the real update agent, data handler and devices manager, while a
 * replacement for `fetch` serves the prepared `reply`. Each run loads a whole house first, then
 * sends 50 small polls and adds up their times.
 */
import { devicesManager } from "../../src/services/devices/devices_manager";
import { dataHandler } from "../../src/services/polling/data_handler";
import { updateAgent } from "../../src/services/polling/update_agent";
import type { DeviceRecord } from "../../src/wire/devices";
import type { PollingReply } from "../../src/wire/polling";
import { ratio } from "./ratio";

const contact = 1;

function device(PkId: number, isOpen = false): DeviceRecord {
  const names = { Name: `Door ${PkId}`, serialNumber: `S${PkId}`, additionalData: null };
  return {
    PkId,
    Id: PkId,
    Type: contact,
    subType: null,
    PanelId: 7,
    isOpen,
    ...names,
  } as DeviceRecord;
}

/**
 * Compares the time for an incremental poll with one changed device in a house of 1000 devices and
 * in one of 50.
 */
export async function measurePolling(): Promise<number> {
  let reply: Partial<PollingReply> = {};
  let received = 0;
  globalThis.appProperties = { domain: "https://cloud.example/", api: "API/" };
  globalThis.fetch = async () => {
    const response = new Response();
    const text = JSON.stringify({ Response: 0, hasUpdate: true, lastUpdateTime: "now", ...reply });
    response.text = async () => {
      // The clock starts when the text is handed over, so building and serialising the reply isn't
      // counted, but what the agent does with the text is.
      received = performance.now();
      return text;
    };
    return response;
  };
  dataHandler.connect({ devices: devicesManager });
  dataHandler.start();

  let changes = 0;
  const pollAt = (count: number) => async () => {
    const stateDevices = Array.from({ length: count }, (_, index) => device(index + 1));
    // Loads the whole house outside the measured time, so that the polls below meet `count` known
    // devices.
    updateAgent.initPolling({ Response: 0, hasUpdate: true, lastUpdateTime: "now", stateDevices });
    let total = 0;
    for (let i = 0; i < 50; i++) {
      changes += 1;
      // The remainder keeps the id between 1 and `count`: with 50 devices, change 50 reports
      // device 1 and change 51 device 2.
      reply = { stateDevices: [device(1 + (changes % count), changes % 2 === 0)] };
      await updateAgent.requestUpdate();
      total += performance.now() - received;
    }
    return total;
  };
  const result = await ratio(pollAt(1000), pollAt(50));
  updateAgent.stopPolling();
  return result;
}
