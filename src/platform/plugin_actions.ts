/** The camera that an action is for, and its login. */
export interface CameraLogin {
  cameraId: string;
  cameraUsername: string;
  cameraPassword: string;
}

/** The same for actions that also need the type of the cameras' video codec. */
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

/** A player's state. The plugin sends one with each change. */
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

/**
 * `timezone` is the phone's offset from UTC in seconds with the opposite sign: negative east of
 * Greenwich.
 */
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
  /** This and the next field are there for stored video only. */
  recordedDate?: string;
  recordedTime?: string;
  imagesServerPort: number;
}

/** Names one of the streams that the plugin has open. */
export interface StreamHandle {
  streamer: string;
}

type Action<Takes, Gives = unknown> = { takes: Takes; gives: Gives };

/** The actions of the makers' plugins, each with its parameters and its answers. */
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
  /** Finds cloud cameras and connects them to a Wi-Fi network. */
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
    /** Answers once for each camera that it finds. */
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
  /** Plays cloud cameras. The plugin serves the pictures at a port of the phone. */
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
  /** Signs the user in with the thermostats' maker. */
  NestPlugin: {
    /**
     * Takes the two addresses, the grant type, the client's id and secret, and the address to
     * return to.
     */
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
