import { startChatRoomBridge } from './room-bridge.ts';

startChatRoomBridge();
