/** A picture for the room behind the host, or a card over it. */
export interface RoomPicture {
  readonly uniqueKey: string;
  readonly title: string;
  readonly url: string;
  /** The goods that a room was made for. */
  readonly itemId?: string | undefined;
}
