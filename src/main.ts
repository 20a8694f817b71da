import "./base/vent";
