/*
 * Maps the addresses for cameras, clips and recordings to their screens. Simple addresses have a
 * fixed screen, while the others run a function that looks up the camera or clip first and may
 * redirect or give up. The modules of the screens are imported on demand. A player learns what to
 * play through a topic on the bus, published while its options are made.
 */
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { isReturn } from "@/common/events/kept_place";
import { nameOf } from "@/modules/main/devices/device_title";
import { type Addresses, type FindScreen, redirect, screen } from "@/modules/main/screen";
import { devicesManager } from "@/services/devices/devices_manager";
import { filtersService } from "@/services/history/filters_service";
import { navigationState } from "@/services/navigation/navigation_state";

/**
 * Adds the topic to the bus's own list of topics, so that publishing it is type-checked.
 */
declare module "@/base/bus" {
  interface Topics {
    /** The id of the clip or camera whose player opens. */
    "video:play": string | undefined;
  }
}

const { ProvisionCamera } = codes.deviceTypes;

/**
 * Called for its side effect: the filter is set when the screen's options are made. The screen
 * itself needs no options.
 */
const filterVideos = () => {
  filtersService.setActiveFilter("videos");
  return {};
};

const player = { hideAside: true, turns: true } as const;

const clipPlayer =
  (isLive: boolean): FindScreen =>
  async ({ params: { id }, ended }) => {
    // Read before anything is awaited, as the page before may be a different one once the clip has
    // loaded.
    const back = navigationState.getPageBefore();
    if (!isLive) {
      const { recoverClip } = await import("@/services/video/clips");
      // The user may have left during the import. The clip is then not recovered, and no screen is
      // returned.
      if (ended.aborted) return undefined;
      await recoverClip(id);
      // This service has to be loaded before the player opens, since it notes which clip is played.
      await import("@/services/video/email_service");
    }
    return screen({
      ...player,
      load: () => import("./ipdplayer"),
      options: () => {
        // Published here and not when the address is matched, because a live view and a clip
        // differ only in the options, and the id travels over the bus.
        PubSubService.publish("video:play", id);
        return { isLive };
      },
      title: "camera",
      back,
      section: "video_player",
      sendemailbutton: !isLive,
    });
  };

const cloudPlayer: FindScreen = ({ params: { id } }) => {
  const camera = devicesManager.getDeviceByPkId(id);
  // The address may name a camera that is no longer among the devices.
  if (!camera) return redirect("videos");
  return screen({
    ...player,
    load: () => import("./ip_camera_manager_player"),
    options: () => {
      PubSubService.publish("video:play", id);
      return { model: camera };
    },
    title: nameOf(camera),
    back: "videos/cameras",
  });
};

const cloudDate: FindScreen = ({ params: { id } }) => {
  const camera = devicesManager.getDeviceByPkId(id);
  if (!camera) return redirect("videos");
  return screen({
    load: () => import("./ip_camera_cloud_date"),
    options: () => ({ model: camera }),
    title: nameOf(camera),
  });
};

/** The recordings of one camera, or of all. */
const gallery: FindScreen = ({ params: { id }, cameFrom }) => {
  // Set before the kinds of camera are told apart, so it applies to both screens.
  filtersService.setActiveFilter("videos");
  const camera = devicesManager.getDeviceByPkId(id);
  // An id without a device, such as 0, fails this check as well and leads to the list below, which
  // is then titled as the archive.
  if (camera?.get("Type") === ProvisionCamera) {
    return screen({
      load: () => import("./sd_card_recordings"),
      options: () => ({ model: camera }),
      title: nameOf(camera),
      animation: "fade",
      section: "GalleryProvision",
      reloadbutton: true,
    });
  }
  return screen({
    load: () => import("./video_events_list"),
    // Tells the list whether the user comes back to it, judged by the address they came from.
    options: () => ({ isReturn: isReturn(cameFrom) }),
    title: camera ? nameOf(camera) : "archive",
    back: "datepicker/:id",
    animation: "fade",
    section: "Gallery",
    reloadbutton: true,
  });
};

/** Cameras, clips and their players. */
export const videoAddresses: Addresses = {
  // Stands before "videos(/:section)", which would match this address, too.
  "videos/filters": screen({
    load: () => import("./video_filter"),
    options: filterVideos,
    title: "videosFilter",
    animation: "fade",
  }),
  "videos(/:section)": screen({
    load: () => import("./video"),
    options: filterVideos,
    title: "video",
    toplevel: true,
    animation: "fade",
    section: "videos",
    gallerybutton: true,
  }),
  "gallery/:id": gallery,
  "gallery/:id/:date": gallery,
  "camera/:id": clipPlayer(true),
  "video/:id": clipPlayer(false),
  "ipCameraManager/:id": cloudPlayer,
  "ipCameraManagerCloud/:id/:recordedDate/:recordedTime": cloudPlayer,
  "ipCameraManagerCloudDate/:id": cloudDate,
  "ipCameraManagerCloudDate/:id/:recordedDate/:recordedTime": cloudDate,
};
