import Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { Collection } from "@/base/collection";
import {
  type FindScreen,
  kept,
  type ScreenMethod,
  type ScreenMethods,
} from "@/modules/main/screen_method";
import { codes } from "@/services/codes";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { filtersService } from "@/services/events/filters_service";
import { appState } from "@/services/navigation/app_state";

declare module "@/base/bus" {
  interface Topics {
    /** The clip or camera whose player opens. */
    "video:play": string | undefined;
  }
}

const { PhotoPir, CameramanagerCamera, ProvisionCamera, NestThermostat } = codes.deviceTypes;

const datePicker: ScreenMethod = {
  page: "filterDatepicker",
  screen: "datepicker",
  animation: "level",
  section: "filters_datepicker",
  title: "filtersDatepicker",
};

const cameraDatePicker: FindScreen = ({ params: { date: oneDayDate } }) => ({
  ...datePicker,
  options: () => {
    filtersService.setActiveFilter("videos");
    filtersService.getActiveFilter().fillDates();
    const isProvisionOneDay = oneDayDate !== undefined;
    return { model: new Backbone.Model({ isGallery: true, oneDayDate, isProvisionOneDay }) };
  },
  backLink: oneDayDate === undefined && "videos",
});

const player = { page: "videoplayer", hideAside: true, turns: true } as const;

function clipPlayer(isLive: boolean): FindScreen {
  return async ({ params: { id: sourceId } }) => {
    const backLink = appState.getLastPage();
    // It listens to what is played.
    if (!isLive) await import("@/services/video/email_service");
    return {
      ...player,
      screen: "ipdplayer",
      options: () => {
        PubSubService.publish("video:play", sourceId);
        return { sourceId };
      },
      section: "video_player",
      title: "camera",
      backLink,
      sendemailbutton: !isLive,
    };
  };
}

/** History, cameras, clips and players. */
export const videoScreens = {
  activateHistory: async () => {
    filtersService.setActiveFilter("history");
    const { eventsManager } = await import("@/services/events/events_manager");
    await eventsManager.recoverData({ spinner: true });
    return {
      page: "history",
      screen: "events/events_list",
      options: () => ({ collection: eventsManager }),
      animation: "level",
      force: true,
      section: "history",
      toplevel: true,
      title: "history",
      backLink: kept,
      reloadbutton: true,
    };
  },
  activateEventsFilter: {
    page: "eventsFilter",
    screen: "events_filter",
    options: () => {
      filtersService.setActiveFilter("history");
      const isListed = (device: Device) => device.get("Type") !== NestThermostat;
      return { collection: new Collection(devicesManager.filter(isListed)) };
    },
    animation: "level",
    section: "history_filters",
    title: "historyFilters",
  },
  activateFilterDatepicker: {
    ...datePicker,
    options: () => ({ model: new Backbone.Model({ isGallery: false }) }),
    backLink: kept,
  },
  activatefilterDatepickerEvents: cameraDatePicker,
  activateVideos: {
    page: "videos",
    screen: "video",
    options: ({ section = "cameras" }) => {
      filtersService.setActiveFilter("videos");
      const types = [PhotoPir, CameramanagerCamera, ProvisionCamera];
      return { collection: new Collection(devicesManager.getDevicesByTypes(types)), section };
    },
    animation: "fade",
    section: "videos",
    toplevel: true,
    title: "video",
    gallerybutton: true,
  },
  activateVideosFilter: {
    page: "videosFilter",
    screen: "video_filter",
    options: () => {
      filtersService.setActiveFilter("videos");
      return { collection: new Collection(devicesManager.getIPDDevices()) };
    },
    animation: "fade",
    section: "videosFilter",
    title: "videosFilter",
  },
  activateGallery: ({ params: { id, date } }) => {
    filtersService.setActiveFilter("videos");
    const isOfOneCamera = Number(id) !== 0;
    const camera = isOfOneCamera ? devicesManager.getDeviceByPkId(id) : undefined;
    if (camera) camera.oneDayDate = date;
    const isProvisioned = camera?.get("Type") === ProvisionCamera;
    return {
      page: "gallery",
      screen: "gallery/video_events_list",
      options: () => (isOfOneCamera ? { model: camera } : {}),
      animation: "fade",
      section: isProvisioned ? "GalleryProvision" : "Gallery",
      title: isOfOneCamera ? () => camera?.get("Name") : "archive",
      backLink: !isProvisioned && "datepicker/:id",
      reloadbutton: true,
    };
  },
  showLiveIpd: clipPlayer(true),
  showRecordedIpd: clipPlayer(false),
  showIpCameraPlayer: ({ params: { id, recordedDate, recordedTime } }) => {
    const camera = devicesManager.getDeviceByPkId(id);
    const isLive = recordedDate === undefined;
    return {
      ...player,
      screen: "ipCamera/ip_camera_manager_player",
      options: () => {
        PubSubService.publish("video:play", id);
        camera?.set({ live: isLive, ...(!isLive && { recordedDate, recordedTime }) });
        return { model: camera };
      },
      section: "ip_camera_video_player",
      title: () => camera?.get("Name"),
      backLink: "videos/cameras",
      sendemailbutton: false,
    };
  },
  showIpCameraCloudDate: ({ params: { id, recordedDate, recordedTime } }) => {
    const camera = devicesManager.getDeviceByPkId(id);
    if (recordedDate && recordedTime) camera?.set({ recordedDate, recordedTime });
    return {
      page: "ipCameraCloudDate",
      screen: "ipCamera/ip_camera_cloud_date",
      options: () => ({ model: camera }),
      section: "ip_camera_cloud_date",
      title: () => camera?.get("Name"),
    };
  },
} satisfies ScreenMethods;
