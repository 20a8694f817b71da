import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { redirect } from "@/modules/main/redirect";
import {
  type FindScreen,
  kept,
  type ScreenMethod,
  type ScreenMethods,
} from "@/modules/main/screen_method";
import { isReturn } from "@/modules/main/video/kept_place";
import { devicesManager } from "@/services/devices/devices_manager";
import { filtersService } from "@/services/history/filters_service";
import { appState } from "@/services/navigation/app_state";

declare module "@/base/bus" {
  interface Topics {
    /** The clip or camera whose player opens. */
    "video:play": string | undefined;
  }
}

const { ProvisionCamera } = codes.deviceTypes;

const datePicker: ScreenMethod = {
  page: "filterDatepicker",
  screen: "datepicker",
  animation: "level",
  section: "filters_datepicker",
  title: "filtersDatepicker",
};

const cameraDatePicker: FindScreen = ({ params: { date } }) => ({
  ...datePicker,
  options: () => {
    filtersService.setActiveFilter("videos");
    filtersService.getActiveFilter().fillDates();
    return { isGallery: true };
  },
  backLink: date === undefined && "videos",
});

const player = { page: "videoplayer", hideAside: true, turns: true } as const;

function clipPlayer(isLive: boolean): FindScreen {
  return async ({ params: { id } }) => {
    const backLink = appState.getLastPage();
    if (!isLive) {
      const { recoverClip } = await import("@/services/video/clips");
      await recoverClip(id);
      // It listens to what is played.
      await import("@/services/video/email_service");
    }
    return {
      ...player,
      screen: "ipdplayer",
      options: () => {
        PubSubService.publish("video:play", id);
        return { isLive };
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
  activateHistory: async ({ cameFrom }) => {
    filtersService.setActiveFilter("history");
    const { eventsManager } = await import("@/services/history/events_manager");
    await eventsManager.recoverData({ spinner: true });
    return {
      page: "history",
      screen: "events/events_list",
      options: () => ({ isReturn: isReturn(cameFrom) }),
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
      return {};
    },
    animation: "level",
    section: "history_filters",
    title: "historyFilters",
  },
  activateFilterDatepicker: {
    ...datePicker,
    backLink: kept,
  },
  activatefilterDatepickerEvents: cameraDatePicker,
  activateVideos: {
    page: "videos",
    screen: "video",
    options: () => {
      filtersService.setActiveFilter("videos");
      return {};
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
      return {};
    },
    animation: "fade",
    section: "videosFilter",
    title: "videosFilter",
  },
  activateGallery: ({ params: { id }, cameFrom }) => {
    filtersService.setActiveFilter("videos");
    const gallery = { page: "gallery", animation: "fade", reloadbutton: true } as const;
    const camera = devicesManager.getDeviceByPkId(id);
    if (camera?.get("Type") === ProvisionCamera) {
      return {
        ...gallery,
        screen: "gallery/sd_card_recordings",
        options: () => ({ model: camera }),
        section: "GalleryProvision",
        title: () => camera.get("Name"),
        backLink: false,
      };
    }
    return {
      ...gallery,
      screen: "gallery/video_events_list",
      options: () => ({ isReturn: isReturn(cameFrom) }),
      section: "Gallery",
      title: camera ? () => camera.get("Name") : "archive",
      backLink: "datepicker/:id",
    };
  },
  showLiveIpd: clipPlayer(true),
  showRecordedIpd: clipPlayer(false),
  showIpCameraPlayer: ({ params: { id } }) => {
    const camera = devicesManager.getDeviceByPkId(id);
    if (!camera) return redirect("videos");
    return {
      ...player,
      screen: "ipCamera/ip_camera_manager_player",
      options: () => {
        PubSubService.publish("video:play", id);
        return { model: camera };
      },
      section: "ip_camera_video_player",
      title: () => camera.get("Name"),
      backLink: "videos/cameras",
      sendemailbutton: false,
    };
  },
  showIpCameraCloudDate: ({ params: { id } }) => {
    const camera = devicesManager.getDeviceByPkId(id);
    if (!camera) return redirect("videos");
    return {
      page: "ipCameraCloudDate",
      screen: "ipCamera/ip_camera_cloud_date",
      options: () => ({ model: camera }),
      section: "ip_camera_cloud_date",
      title: () => camera.get("Name"),
    };
  },
} satisfies ScreenMethods;
