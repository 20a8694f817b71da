/** Who is to answer, and how to log in to it. */
export interface CameraLogin {
  cameraId: string;
  cameraUsername: string;
  cameraPassword: string;
}

/** For the actions that have to know how the camera is built. */
interface TypedCameraLogin extends CameraLogin {
  cameraType: number;
}

export interface FoundCloudCamera {
  mac: string;
}

export interface FoundCamera {
  cameraId: string;
  cameraMac: string;
}

export interface WifiNetwork {
  ssid: string;
  /** A code of `provisionWifiSecurityModes`; 0 is an open network. */
  security?: number;
  mac: string;
  /** Signal strength in percent. */
  dbm0?: number;
}

/** A recording on a camera's SD card. */
export interface SdCardRecording {
  /** Begins with the local start time, "YYYYMMDDhhmmss". */
  filePath: string;
}

export interface RecordingSettings {
  /** 0 none, 1 always, 2 on motion. */
  recordMode: number;
  recordAudioEnabled: boolean;
  recordTime: number;
  motionArmedEnabled: boolean;
  /** 9 low, 5 medium, 1 high. */
  motionSensitivity: number;
}

export interface SdCard extends RecordingSettings {
  sdCardStatus: number;
  /** In MB, as is the next. */
  sdCardTotalSpace: number;
  sdCardOccupiedSpace: number;
}

/** Each change of a player's state is an answer. */
export interface PlayerReport {
  state: string;
  action?: string;
  isDownloadInProgress?: boolean;
}

interface Played extends TypedCameraLogin {
  cameraName: string;
  snapshotSaveFolderName: string;
  snapshotSaveFileName: string;
  recordedVideoData?: SdCardRecording;
}

/** Minus the hours that the phone is ahead of UTC, in seconds. */
interface ClockSetting {
  timezone: number;
  now: 0;
}

interface CloudSession {
  serverIp: string;
  userId: string;
  sessionId: string;
}

interface StreamRequest extends CloudSession {
  serverPort: number;
  cameraId: string;
  streamAudio: true;
  highBandwidth: boolean;
  /** Both are there only for stored video. */
  recordedDate?: string;
  recordedTime?: string;
  imagesServerPort: number;
}

/** Names a stream among those that the plugin holds. */
export interface StreamHandle {
  streamer: string;
}

type Action<Takes, Gives = unknown> = { takes: Takes; gives: Gives };

/** What the makers' plugins do: what each action takes, and what its answers hold. */
interface PluginActions {
  /** HD cameras. */
  ProvisionPlugin: {
    initConfig: Action<Record<string, string>>;
    initService: Action<undefined>;
    disconnectCamera: Action<{ cameraId: string }>;
    addCamera: Action<
      TypedCameraLogin & ClockSetting & { cameraMac: string; cameraNewPassword: string },
      CameraLogin & { cameraMac: string }
    >;
    searchCameras: Action<{ timeout: number }, FoundCamera[]>;
    stopSearchCameras: Action<undefined>;
    deleteCamera: Action<TypedCameraLogin & { cameraNewPassword: string }>;
    getCurrentWifi: Action<TypedCameraLogin, { ssid?: string }>;
    searchWifi: Action<TypedCameraLogin & { timeout: number }, WifiNetwork[]>;
    stopSearchWifi: Action<undefined>;
    setWifi: Action<TypedCameraLogin & { mac: string; password: string }>;
    playLiveVideo: Action<Played, PlayerReport>;
    sdCardPlayRecordedVideo: Action<Played, PlayerReport>;
    stopLiveVideo: Action<undefined>;
    sdCardGetRecordedVideos: Action<
      TypedCameraLogin & { recordsCount: number; maxRecordsPerPage: number; timeout: number },
      SdCardRecording[]
    >;
    sdCardFormat: Action<CameraLogin>;
    sdCardGetSettings: Action<CameraLogin & { timeout: number }, SdCard>;
    sdCardSetSettings: Action<CameraLogin & RecordingSettings>;
    setTime: Action<CameraLogin & ClockSetting>;
  };
  /** Finds cloud cameras and puts them on a Wi-Fi. */
  CameramanagerPlugin: {
    setData: Action<
      CloudSession & {
        accountUserName: string;
        accountPassword: string;
        cameraUserName: string;
        cameraPassword: string;
        cameraDefaultPassword: string;
        serverHttpsPort: number;
      }
    >;
    /** Answers with each camera that it finds. */
    startSniffer: Action<{ cloudCameraFilter: boolean }, FoundCloudCamera>;
    stopSniffer: Action<undefined>;
    addCamera: Action<{ name: string; zoneName: string; mac: string }>;
    getWiFiNetworks: Action<{ cameraId: string }, WifiNetwork[]>;
    setWiFiNetworkSettings: Action<{
      cameraId: string;
      ssidSelected: string;
      networkBandSelected: string;
      encryptionSelected: string;
      password: string;
    }>;
  };
  /** Plays cloud cameras: serves each picture at a port of the phone. */
  CameraManagerVideoStreamingPlugin: {
    initWithVideoServerIp: Action<StreamRequest, StreamHandle>;
    onDidStart: Action<StreamHandle>;
    onDidStop: Action<StreamHandle>;
    onDidReceiveMjpgFrame: Action<StreamHandle, { timestamp: number }>;
    /** Answers with a code of `cameraManagerStreamerActionCodes`. */
    onDidReceiveBadMjpgStream: Action<StreamHandle, number>;
    onDidReceiveCameraSnapshotFromStream: Action<StreamHandle>;
    startStreamer: Action<StreamHandle>;
    shouldMuteAudio: Action<StreamHandle & { isMuted: boolean }>;
    stopStreamer: Action<StreamHandle>;
    stopAndDeleteStreamer: Action<StreamHandle>;
    fetchSnapshotFromStream: Action<StreamHandle & { folder: string; fileName: string }>;
  };
  /** Lets the user sign in at the thermostats' maker. */
  NestPlugin: {
    /** Takes the two addresses, the grant type, the client's id and secret, and where it returns to. */
    obtainAccessToken: Action<string[], { token: string; expiresIn: string | number }>;
  };
}

export type DevicePlugin = keyof PluginActions;
export type ActionOf<P extends DevicePlugin> = keyof PluginActions[P] & string;

type Part<P extends DevicePlugin, A extends ActionOf<P>, Side extends "takes" | "gives"> =
  PluginActions[P][A] extends Action<infer Takes, infer Gives>
    ? { takes: Takes; gives: Gives }[Side]
    : never;

export type TakenBy<P extends DevicePlugin, A extends ActionOf<P>> = Part<P, A, "takes">;
export type GivenBy<P extends DevicePlugin, A extends ActionOf<P>> = Part<P, A, "gives">;
