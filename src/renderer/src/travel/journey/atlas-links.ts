/** Where the pictures and maps of the journey atlas come from, or what they stand for. */
export const ATLAS_LINKS = {
  aircraftModel: "https://creativecommons.org/licenses/by/4.0/",
  ride: "https://www.uber.com/us/en/ride/uberxl/",
  map: "https://www.openstreetmap.org/copyright",
};
