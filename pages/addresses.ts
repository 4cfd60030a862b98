/**
 * Scripts and sheets with an address that never changes, because other pages of the platform and installed devices know it.
 * The address leads on to the hashed file; where one names both, the browser's `Accept` header tells them apart. Others import what an
 * `isModule` exports.
 */
export const FIXED_ADDRESSES: Record<string, { script?: string; sheet?: string; isModule?: true }> = {
  '/chat-ixo-room': { script: 'client/messenger/office-calls/room-bridge-script.ts' },
  '/embed-bootstrap': { script: 'client/main/start/embed-bootstrap.ts' },
  '/ixo/widget': { script: 'client/ixo/widget.ts', sheet: 'client/ixo/pop-out.css' },
  '/ixo/avatar3d/runtime': { script: 'client/ixo/avatar3d/runtime.ts' },
  '/public-app-window': {
    script: 'client/windows/other-pages/public-app-window.ts',
    sheet: 'client/windows/other-pages/public-app-window.css',
  },
  '/nav-phone': { sheet: 'client/main/shell/nav-phone.css' },
  '/land-phone': { sheet: 'client/main/own-windows/land-phone.css' },
  '/password-eye': { script: 'client/identity/password-eye-script.ts' },
  '/verdant.labs/printer.tower/controls/back': { script: 'client/windows/back/back-script.ts' },
  '/verdant.labs/printer.tower/fullscreen': { script: 'client/windows/other-pages/full-screen-script.ts' },
  '/drop-files': { script: 'client/files/page-drop-script.ts' },
  '/pdf-window': { script: 'client/files/pdf-window/install.ts' },
  '/example-card-provider': { script: 'pages/card-payment/provider.ts' },
  '/exchange/banking': { script: 'client/exchange/banking.ts' },
  '/exchange/world-markets': { script: 'client/exchange/world-example.ts' },
  '/exchange/price-board': { sheet: 'client/exchange/price-board.css' },
  '/exchange/market-widget': { script: 'client/exchange/trading/widget-example.ts' },
  '/press-widget': { script: 'client/press/press-widget.ts', sheet: 'client/press/press-widget.css' },
  '/admin/assets/dezezir-metamask': { script: 'client/bank/crypto/metamask.ts', isModule: true },
  '/chatixo/assets/background-picker-v2': { script: 'pages/conference/background-picker.ts', isModule: true },
  '/chatixo/assets/background-model-v2': { script: 'pages/conference/background-model.ts', isModule: true },
  '/account-switch': { script: 'client/windows/other-pages/account-switch.ts', sheet: 'client/windows/other-pages/account-switch.css' },
};
