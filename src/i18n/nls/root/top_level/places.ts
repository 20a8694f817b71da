/**
 * Supplies hub texts that `topLevel` spreads into the root, apart from the section that the table
 * keeps under the key `places`. The message from another hub needs both `hubName` and
 * `notificationMessage`.
 */
export const places = {
  currentMonitorHub: "Monitored hub",
  monitoredHub: "(monitored)",
  defaultHub: "(default)",
  changeDefaultHub: "Change default hub",
  hubEmptyList: "No configured Hubs",
  notificationFromCurrentHubTitle: "Notification",
  notificationFromOtherHubTitle: "Notification from '{{hubName}}'",
  notificationFromOtherHubMessage:
    "'{{notificationMessage}}'. Would you like to switch to '{{hubName}}'?",
  otherHub: "other Hub",
  thisHub: "this Hub",
} as const;
