/*
 * Supplies a signal strength test that reports no device as being tested and renders nothing.
 */
import { nothing } from "lit-html";
import type { Device } from "@/services/devices/device";
import type { Part } from "./device_page";

export const isBeingTested = (_device: Device) => false;

export const signalStrengthTest: Part = () => nothing;
