// The anti-bot globals that the program's pages look for. Here they find nothing to report.
window.korrinCommon = { init() {} };
window.QRSV ??= {};
window.etSign ??= () => "";
window.etReady?.();
